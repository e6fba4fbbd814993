import { wrapDegrees, toRadians } from "#foundation/basics/math/angles.ts";
import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { boundsCentre, boxCorners, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { axisVector, type WorldAxis } from "#foundation/model/references/axis-refs.ts";

/** In degrees: about the plane's first direction, then about its second. */
export type SectionTilt = readonly [first: number, second: number];

/** A plane that isn't bound to an axis, such as one taken from a face. */
export interface SectionPlane {
  /** A unit vector. */
  readonly normal: Vec3;
  /** A point of the plane at an offset of 0. */
  readonly origin: Vec3;
  readonly label: string;
  /** The normal before the plane was tilted. */
  readonly base?: Vec3;
  readonly tilt?: SectionTilt;
}

/** Where the model is cut, and which side of it is taken away. */
export interface Section {
  readonly axis: WorldAxis;
  /** In millimetres along the normal. */
  readonly offset: number;
  readonly flipped: boolean;
  /** Takes the place of the axis. */
  readonly plane: SectionPlane | null;
}

/** Whether or not the section is flipped. */
export const sectionBaseNormal = ({ axis, plane }: Section): Vec3 => plane?.normal ?? axisVector(axis);

/** Towards the side that is taken away. */
export const sectionNormal = (section: Section): Vec3 =>
  section.flipped ? negated(sectionBaseNormal(section)) : sectionBaseNormal(section);

/** Without negative zeros, which would make equal directions look different. */
const negated = ([x, y, z]: Vec3): Vec3 => [0 - x, 0 - y, 0 - z];

/** Where the plane lies along its unflipped normal. */
export const sectionDistance = ({ plane, offset }: Section): number =>
  plane ? vecDot(plane.normal, plane.origin) + offset : offset;

export interface PlaneEquation {
  readonly normal: Vec3;
  readonly offset: number;
}

/** The points with p · normal > offset are taken away. */
export const sectionPlaneEquation = (section: Section): PlaneEquation => {
  const distance = sectionDistance(section);
  return { normal: sectionNormal(section), offset: section.flipped ? 0 - distance : distance };
};

/** The point of the plane that is nearest to the middle of the model, where its handles stand. */
export function sectionHandleBase(section: Section, box: Bounds | null): Vec3 {
  const centre = box ? boundsCentre(box) : ([0, 0, 0] as const);
  const normal = sectionBaseNormal(section);
  return vecAdd(centre, vecScale(normal, sectionDistance(section) - vecDot(centre, normal)));
}

/** The offsets at which the plane still meets the model, and a little more. */
export function sectionOffsetRange(section: Section, box: Bounds | null): readonly [min: number, max: number] {
  if (!box) return [-100, 100];
  const normal = sectionBaseNormal(section);
  const start = section.plane ? vecDot(normal, section.plane.origin) : 0;
  const offsets = boxCorners(box).map((corner) => vecDot(corner, normal) - start);
  const [min, max] = [Math.min(...offsets), Math.max(...offsets)];
  const margin = Math.max(1, 0.05 * (max - min));
  return [min - margin, max + margin];
}

const boxDiagonal = (box: Bounds | null): number => (box ? vecDistance(box.max, box.min) : 100);

/** The arrow that moves the plane. */
export function sectionArrow(section: Section, box: Bounds | null) {
  const base = sectionHandleBase(section, box);
  const dragDir = sectionBaseNormal(section);
  const snap = () => {
    const [min, max] = sectionOffsetRange(section, box);
    return { zero: vecSub(base, vecScale(dragDir, section.offset)), dir: dragDir, start: false, min, max };
  };
  return {
    handle: "section",
    base,
    dir: sectionNormal(section),
    length: Math.max(12, 0.22 * boxDiagonal(box)),
    dragDir,
    value: section.offset,
    snap,
  };
}

/** Two unit vectors that span the plane across a unit vector. */
export function planeBasis(normal: Vec3): { readonly u: Vec3; readonly v: Vec3 } {
  const u = vecNormalize(vecCross(Math.abs(normal[2]) >= 0.9 ? [1, 0, 0] : [0, 0, 1], normal));
  return { u, v: vecCross(normal, u) };
}

interface TiltedFrame {
  readonly normal: Vec3;
  /** What the two tilts turn about. */
  readonly axes: readonly [first: Vec3, second: Vec3];
  /** The normal after the first tilt alone. */
  readonly halfway: Vec3;
}

function tiltedFrame(base: Vec3, [first, second]: SectionTilt): TiltedFrame {
  const start = vecNormalize(base);
  const { u, v } = planeBasis(start);
  const halfway = turned(start, vecScale(v, -1), first);
  return { halfway, axes: [u, turned(v, start, first)], normal: turned(halfway, u, second) };
}

/** From one unit vector towards another one at a right angle to it. */
function turned(from: Vec3, towards: Vec3, degrees: number): Vec3 {
  const angle = toRadians(degrees);
  return vecNormalize(vecAdd(vecScale(from, Math.cos(angle)), vecScale(towards, Math.sin(angle))));
}

function tiltStart(section: Section, box: Bounds | null) {
  const { plane, offset } = section;
  return plane?.base
    ? {
        base: plane.base,
        tilt: plane.tilt ?? ([0, 0] as const),
        pivot: vecAdd(plane.origin, vecScale(plane.normal, offset)),
      }
    : { base: sectionBaseNormal(section), tilt: [0, 0] as const, pivot: sectionHandleBase(section, box) };
}

/** A ring about which the plane is tilted; its value is the angle from `ref` towards axis × ref. */
export interface SectionTiltRing {
  readonly which: 0 | 1;
  readonly center: Vec3;
  readonly axis: Vec3;
  readonly ref: Vec3;
  readonly radius: number;
  readonly value: number;
}

export function sectionTiltRings(section: Section, box: Bounds | null): readonly [SectionTiltRing, SectionTiltRing] {
  const { base, tilt, pivot: center } = tiltStart(section, box);
  const { axes, halfway } = tiltedFrame(base, tilt);
  const radius = Math.max(10, 0.16 * boxDiagonal(box));
  return [
    { which: 0, center, axis: axes[0], ref: vecNormalize(base), radius, value: tilt[0] },
    { which: 1, center, axis: axes[1], ref: halfway, radius: 1.15 * radius, value: tilt[1] },
  ];
}

/** The plane with one of its tilts changed, about the place where its handles stand. */
export function tiltedSectionPlane(
  section: Section,
  box: Bounds | null,
  which: 0 | 1,
  degrees: number,
): Required<Omit<SectionPlane, "label">> {
  const { base, tilt: before, pivot } = tiltStart(section, box);
  const angle = wrapDegrees(degrees);
  const tilt: SectionTilt = which === 0 ? [angle, before[1]] : [before[0], angle];
  return { normal: tiltedFrame(base, tilt).normal, origin: pivot, base: vecNormalize(base), tilt };
}

export type PlaneCorners = readonly [Vec3, Vec3, Vec3, Vec3];

const UNKNOWN_MODEL: Bounds = { min: [-50, -50, -50], max: [50, 50, 50] };

/** A rectangle in the plane that reaches past the model on all sides. */
export function sectionPlaneCorners(section: Section, box: Bounds | null): PlaneCorners {
  const normal = sectionBaseNormal(section);
  const [u, v] = section.plane ? spanOf(normal) : AXIS_SPANS[section.axis];
  const model = box ?? UNKNOWN_MODEL;
  const corners = boxCorners(model);
  const [along, across] = [corners.map((corner) => vecDot(corner, u)), corners.map((corner) => vecDot(corner, v))];
  const [left, right, bottom, top] = [Math.min(...along), Math.max(...along), Math.min(...across), Math.max(...across)];
  const size = section.plane ? Math.max(right - left, top - bottom) : Math.max(...vecSub(model.max, model.min));
  const margin = Math.max(5, 0.1 * size);
  const middle = vecScale(normal, sectionDistance(section));
  const at = (p: number, q: number): Vec3 => vecAdd(middle, vecAdd(vecScale(u, p), vecScale(v, q)));
  return [
    at(left - margin, bottom - margin),
    at(right + margin, bottom - margin),
    at(right + margin, top + margin),
    at(left - margin, top + margin),
  ];
}

const AXIS_SPANS: Readonly<Record<WorldAxis, readonly [Vec3, Vec3]>> = {
  X: [axisVector("Y"), axisVector("Z")],
  Y: [axisVector("X"), axisVector("Z")],
  Z: [axisVector("X"), axisVector("Y")],
};

const spanOf = (normal: Vec3): readonly [Vec3, Vec3] => {
  const { u, v } = planeBasis(normal);
  return [u, v];
};

/** A free plane as files and stores hold it; null when it is none. */
export function readSectionPlane(value: unknown): SectionPlane | null {
  if (!isRecord(value)) return null;
  const normal = readDirection(value.normal);
  if (!normal || !isVec3(value.origin)) return null;
  const plane = { normal, origin: value.origin, label: isString(value.label) ? value.label : "Face" };
  const base = readDirection(value.base);
  return base && isTilt(value.tilt) ? { ...plane, base, tilt: value.tilt } : plane;
}

const readDirection = (value: unknown): Vec3 | null =>
  isVec3(value) && vecLength(value) > 1e-9 ? vecNormalize(value) : null;

const isTilt = (value: unknown): value is SectionTilt =>
  Array.isArray(value) && value.length === 2 && value.every((angle) => isFiniteNumber(angle) && Math.abs(angle) <= 360);
