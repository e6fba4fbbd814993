import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecMix,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { FaceIdentity, FaceRecord } from "#kernel/topology/face-record.ts";

import type { Hollowing } from "../read-shell.ts";

import type { DuctSide, SidePlace } from "./duct.ts";

/** A flat or round wall that goes on straight where the side of a duct ends. */
export interface StraightSide {
  readonly face: FaceRecord;
  readonly surface: Exclude<FaceIdentity, { type: "other" }>;
}

/** The straight part of a body beyond one end of a duct. */
export interface StraightEnd {
  /** One for each side of the duct. */
  readonly sides: readonly StraightSide[];
  /** Where the part ends. */
  readonly mouth: SidePlace & { readonly key: string; readonly isOpen: boolean };
}

/** In millimetres. */
const SAME_PLACE = 1e-4;
const SQUARE = 1e-9;
/** By how much of its thickness a wall may be thicker just behind the ring; half of that where it may be thinner too. */
const MOST_STRAYING = 0.03;
const MOST_BANDS = 12;
/** The cosine of the angle at a corner. */
const NEARLY_SMOOTH = 0.99;

/** The direction out of the body at a place on, or level with, the side. */
function normalOf({ surface }: StraightSide, place: Vec3): Vec3 {
  if (surface.type === "plane") return surface.normal;
  const outwards = vecNormalize(vecAcross(vecSub(place, surface.point), surface.axis));
  return surface.convex ? outwards : vecScale(outwards, -1);
}

/** How far out of the body a place lies before the side. */
function heightOver({ surface }: StraightSide, place: Vec3): number {
  if (surface.type === "plane") return vecDot(place, surface.normal) - surface.offset;
  const out = vecAcross(vecSub(place, surface.point), surface.axis);
  return (Math.hypot(...out) - surface.radius) * (surface.convex ? 1 : -1);
}

/** Null unless the part is a prism whose outline is that of the duct, which ends at `along`. */
export function straightEndOf(
  { solid, openFaces }: Hollowing,
  sides: readonly DuctSide[],
  along: 0 | 1,
  ring: SidePlace,
): StraightEnd | null {
  const mouths: StraightEnd["mouth"][] = [];
  const around: StraightSide[] = [];
  for (const [index, face] of solid.faces.entries()) {
    const { id: surface, normal, centroid: point, key } = face;
    const isLevel = normal && Math.abs(vecDot(normal, ring.normal)) > 1 - SQUARE;
    if (isLevel && Math.abs(vecDot(vecSub(point, ring.point), ring.normal)) > SAME_PLACE) {
      mouths.push({ point, normal, key, isOpen: openFaces.has(index) });
    } else if (!isLevel) {
      if (surface.type === "other") return null;
      const isStraight =
        surface.type === "plane"
          ? Math.abs(vecDot(surface.normal, ring.normal)) < SQUARE
          : Math.abs(vecDot(surface.axis, ring.normal)) > 1 - SQUARE;
      if (!isStraight) return null;
      around.push({ face, surface });
    }
  }
  const [mouth, another] = mouths;
  const beyond = sides.flatMap(({ at }) => {
    const places = [0.1, 0.5, 0.9].map((round) => at(round, along).point);
    return around.find((side) => places.every((place) => Math.abs(heightOver(side, place)) < SAME_PLACE)) ?? [];
  });
  const isWhole = beyond.length === sides.length && new Set(beyond).size === around.length;
  return mouth && !another && isWhole ? { sides: beyond, mouth } : null;
}

/**
 * How far beyond the ring the wall of a duct stops, and last, that of its straight end begins. They meet at one level
 * where that leaves no wall too thin or much too thick, or else with narrow bands between them. Null where neither is good.
 */
export function meetingLevels(
  { sides: beyond }: StraightEnd,
  sides: readonly DuctSide[],
  along: 0 | 1,
  ring: SidePlace,
  thickness: number,
): readonly number[] | null {
  const places = sides.flatMap(({ at }, index) =>
    Array.from({ length: 17 }, (_, step) => {
      const { point, normal } = at(step / 16, along);
      const side = beyond[index];
      const excess = thickness * ((side ? vecDot(normalOf(side, point), normal) : 1) - 1);
      const rise = vecDot(normal, ring.normal);
      return { excess, rise, level: Math.abs(rise) < 1e-6 ? 0 : excess / rise };
    }),
  );
  const levels = places.map(({ level }) => level);
  const [lowest, highest] = [Math.min(...levels), Math.max(...levels)];
  const isGood = (level: number) =>
    places.every(({ excess, rise }) => {
      const error = excess - level * rise;
      return error > -1e-6 && error < MOST_STRAYING * thickness;
    });
  const single = [lowest, highest].find(isGood);
  if (single !== undefined) return [single];
  const steepest = Math.max(...places.map(({ rise }) => Math.abs(rise)));
  // Across a band the wall runs straight, though it has a kink where that of the duct meets the other.
  const bands = Math.ceil((steepest * (highest - lowest)) / (2 * MOST_STRAYING * thickness));
  if (bands > MOST_BANDS) return null;
  return Array.from({ length: bands + 1 }, (_, index) => lowest + ((highest - lowest) * index) / bands);
}

/** The outline of the room in the straight end, from that of the duct's at its level. */
export function straightOutline(
  { sides: beyond }: StraightEnd,
  sides: readonly DuctSide[],
  along: 0 | 1,
  outline: readonly (readonly Vec3[])[],
  shift: Vec3,
  thickness: number,
): readonly (readonly Vec3[])[] {
  const corners = sides.flatMap(({ at }, index) => {
    const [previous, side] = [beyond.at(index - 1), beyond[index]];
    if (!previous || !side) return [];
    const { point } = at(0, along);
    const [a, b] = [normalOf(previous, point), normalOf(side, point)];
    return [vecAdd(vecAdd(point, shift), vecScale(vecAdd(a, b), -thickness / (1 + vecDot(a, b))))];
  });
  return outline.map((points, index) => {
    const side = beyond[index];
    const [from, to] = [corners[index], corners[(index + 1) % corners.length]];
    if (!side || !from || !to) return points;
    // Spaced as they were, or the curve through them would leave the side.
    const ways = waysAlong(side, points);
    const whole = ways.at(-1) ?? 1;
    const width = waysAlong(side, [from, ...points.slice(1, -1), to]).at(-1) ?? 0;
    const inner = ways.map((way) => movedAlong(side, from, to, way / whole, width));
    return [from, ...inner.slice(1, -1), to];
  });
}

/** The outline of the room at a level where the walls of the duct go on in some places, and those beyond it in others. */
export function mixedOutline(
  { sides: beyond }: StraightEnd,
  sides: readonly DuctSide[],
  along: 0 | 1,
  ring: SidePlace,
  [inDuct, inEnd]: readonly [readonly (readonly Vec3[])[], readonly (readonly Vec3[])[]],
): readonly (readonly Vec3[])[] {
  /** The way out of the side, and how far the room goes on that way beyond the wall of the duct. */
  const stepFrom = (index: number, round: number, point: Vec3, other: Vec3): readonly [Vec3, number] => {
    const [side, straight] = [sides.at(index), beyond.at(index)];
    if (!side || !straight) return [ring.normal, 0];
    const way = normalOf(straight, point);
    const step = vecDot(vecSub(other, point), way);
    // Where the duct narrows, the room ends at the outer one of both walls.
    const narrows = vecDot(side.at(round, along).normal, ring.normal) > 0;
    return [way, step > 0 === narrows ? step : 0];
  };
  const corners = inDuct.map(([point = ring.point], index): Vec3 => {
    const other = inEnd[index]?.[0] ?? point;
    const [[a, before], [b, after]] = [stepFrom(index - 1, 1, point, other), stepFrom(index, 0, point, other)];
    const cos = vecDot(a, b);
    if (cos > NEARLY_SMOOTH) return before === 0 ? point : other;
    const share = 1 / (1 - cos ** 2);
    return vecAdd(
      point,
      vecAdd(vecScale(a, share * (before - cos * after)), vecScale(b, share * (after - cos * before))),
    );
  });
  return inDuct.map((points, index) =>
    points.map((point, at) => {
      if (at === 0 || at === points.length - 1) return corners[(index + Math.sign(at)) % corners.length] ?? point;
      const other = inEnd[index]?.[at] ?? point;
      return stepFrom(index, at / (points.length - 1), point, other)[1] === 0 ? point : other;
    }),
  );
}

/** How far round its axis each place lies from the first, in radians, or how far along a flat side. */
export function waysAlong({ surface }: StraightSide, places: readonly Vec3[]): readonly number[] {
  const [first = [0, 0, 0]] = places;
  if (surface.type === "plane") return places.map((place) => vecLength(vecSub(place, first)));
  const arms = places.map((place) => vecAcross(vecSub(place, surface.point), surface.axis));
  let way = 0;
  return arms.map((arm, index) => {
    const before = arms[index - 1] ?? arm;
    way += Math.atan2(vecDot(vecCross(before, arm), surface.axis), vecDot(before, arm));
    return way;
  });
}

function movedAlong({ surface }: StraightSide, from: Vec3, to: Vec3, share: number, width: number): Vec3 {
  if (surface.type === "plane") return vecMix(from, to, share);
  const arm = vecAcross(vecSub(from, surface.point), surface.axis);
  const [cosine, sine] = [Math.cos(share * width), Math.sin(share * width)];
  const turned = vecAdd(vecScale(arm, cosine), vecScale(vecCross(surface.axis, arm), sine));
  return vecAdd(from, vecSub(turned, arm));
}
