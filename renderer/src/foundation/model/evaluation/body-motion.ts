import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import { stripDuplicateSuffix } from "../references/topology-keys.ts";

import type { ResultBody } from "./result-body.ts";
import { boundsCentre } from "./visible-bounds.ts";

/** Of points that are read from single-precision meshes. */
const SAME_PLACE = 1e-2;

export const isSamePlace = (a: Vec3, b: Vec3): boolean => vecDistance(a, b) <= SAME_PLACE;

export interface BodyMotion {
  /** Where a point of the body has gone. */
  readonly carry: (point: Vec3) => Vec3;
  readonly isMirrored: boolean;
}

/** A point of the body, and where it is after. */
interface Pair {
  readonly from: Vec3;
  readonly to: Vec3;
}

const landmarks = ({ faces, edges }: ResultBody): ReadonlyMap<string, Vec3> =>
  new Map([
    ...faces.map(({ key, centroid }) => [`face ${key}`, centroid] as const),
    ...edges.map(({ key, midpoint }) => [`edge ${key}`, midpoint] as const),
  ]);

function pairsByName(before: ResultBody, after: ResultBody): readonly Pair[] {
  const places = landmarks(after);
  const pairs = Array.from(landmarks(before), ([name, from]) => ({ from, to: places.get(name) }));
  const known = pairs.flatMap(({ from, to }) => (to ? [{ from, to }] : []));
  return known.length < pairs.length || known.length < places.size ? [] : known;
}

/** The numbers that tell faces of one name apart follow their places, so a screw's change when it is turned. */
const isBuiltAlike = (before: ResultBody, after: ResultBody): boolean =>
  before.faces.length === after.faces.length &&
  before.edges.length === after.edges.length &&
  before.faces.every(
    ({ key }, index) => stripDuplicateSuffix(key) === stripDuplicateSuffix(after.faces[index]?.key ?? ""),
  );

function pairsInOrder(before: ResultBody, after: ResultBody): readonly Pair[] {
  if (!isBuiltAlike(before, after)) return [];
  return [
    ...before.faces.map(({ centroid }, index) => ({ from: centroid, to: after.faces[index]?.centroid ?? centroid })),
    ...before.edges.map(({ midpoint }, index) => ({ from: midpoint, to: after.edges[index]?.midpoint ?? midpoint })),
  ];
}

/** Which way round its edges run: all that tells a plain pin that was turned over from its mirror image. */
function waysRound({ edges }: ResultBody): readonly Vec3[] {
  return edges.map(({ segments }) => {
    const at = 6 * Math.floor(segments.length / 24);
    return [segments[at] ?? 0, segments[at + 1] ?? 0, segments[at + 2] ?? 0];
  });
}

type Frame = readonly [Vec3, Vec3, Vec3];

const frameThrough = ([origin, far, side]: Frame): Frame => {
  const along = vecNormalize(vecSub(far, origin));
  const normal = vecNormalize(vecCross(along, vecSub(side, origin)));
  return [along, vecCross(normal, along), normal];
};

/** The turn that leads the first way to the second one, and one beside it as near as may be to another one. */
export function turnLeading([from, to]: readonly [Vec3, Vec3], beside: readonly [Vec3, Vec3]): (way: Vec3) => Vec3 {
  const old = frameThrough([[0, 0, 0], from, beside[0]]);
  const now = frameThrough([[0, 0, 0], to, beside[1]]);
  return (way) => old.map((axis, index) => vecScale(now[index] ?? axis, vecDot(way, axis))).reduce(vecAdd);
}

/** How a body was moved, turned or mirrored as a whole; null when its shape has changed by more than its sizes. */
export const bodyMotion = (before: ResultBody, after: ResultBody): BodyMotion | null =>
  motionOf(pairsInOrder(before, after), before, after) ??
  motionOf(pairsByName(before, after), before, after) ??
  turnOfResized(before, after);

/** By the ways that its plane faces look, which sizes don't change. It leads the middle of the body to its middle. */
function turnOfResized(before: ResultBody, after: ResultBody): BodyMotion | null {
  if (!isBuiltAlike(before, after)) return null;
  const known = before.faces.flatMap(({ normal: from }, index) => {
    const to = after.faces[index]?.normal;
    return from && to ? [{ from, to }] : [];
  });
  const [first] = known;
  const side = first && known.find(({ from }) => vecLength(vecCross(first.from, from)) > 0.1);
  if (!side) return null;
  const turn = turnLeading([first.from, first.to], [side.from, side.to]);
  if (!known.every(({ from, to }) => isSamePlace(turn(from), to))) return null;
  const [start, end] = [boundsCentre(before), boundsCentre(after)];
  return { carry: (point) => vecAdd(end, turn(vecSub(point, start))), isMirrored: false };
}

function motionOf(known: readonly Pair[], before: ResultBody, after: ResultBody): BodyMotion | null {
  const [first] = known;
  if (!first) return null;
  const farthest = (reach: (pair: Pair) => number): Pair =>
    known.reduce((best, pair) => (reach(pair) > reach(best) ? pair : best));
  const far = farthest(({ from }) => vecDistance(from, first.from));
  const lever = vecSub(far.from, first.from);
  const offLine = ({ from }: Pair): number => vecLength(vecCross(lever, vecSub(from, first.from)));
  const side = farthest(offLine);
  if (offLine(side) <= SAME_PLACE * vecLength(lever)) return null;

  const old = frameThrough([first.from, far.from, side.from]);
  const [along, across, normal] = frameThrough([first.to, far.to, side.to]);
  const motions = [false, true].flatMap((isMirrored): BodyMotion[] => {
    const now = [along, across, isMirrored ? vecNegate(normal) : normal];
    const carry = (point: Vec3): Vec3 => {
      const offset = vecSub(point, first.from);
      return old.map((axis, index) => vecScale(now[index] ?? normal, vecDot(offset, axis))).reduce(vecAdd, first.to);
    };
    return known.every(({ from, to }) => isSamePlace(carry(from), to)) ? [{ carry, isMirrored }] : [];
  });
  const [motion = null, otherMotion] = motions;
  if (!motion || !otherMotion) return motion;
  const ends = waysRound(after);
  const straying = ({ carry }: BodyMotion): number =>
    Math.max(...waysRound(before).map((way, index) => vecDistance(carry(way), ends[index] ?? way)));
  return straying(otherMotion) < straying(motion) ? otherMotion : motion;
}

/** Whether a body that was moved lies as it did before, such as a plain pin that was turned over in its hole. */
export function liesAsBefore(before: ResultBody, after: ResultBody): boolean {
  return (
    isSamePlace(before.min, after.min) &&
    isSamePlace(before.max, after.max) &&
    after.faces.every(({ surface, centroid }) =>
      before.faces.some((face) => face.surface === surface && isSamePlace(face.centroid, centroid)),
    )
  );
}
