/*
 * Finds the one motion that took a whole body from its old place to its new one, by the faces and
 * edges that kept their names. Three of their points that are not in line span a frame before and
 * after, and any point is carried over by its parts along the three axes. A motion counts only if
 * it brings every landmark to its new place.
 */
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
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

/** Of points that are read from single-precision meshes. */
const SAME_PLACE = 1e-2;

export interface BodyMotion {
  /** Where a point of the body has gone. */
  readonly carry: (point: Vec3) => Vec3;
  readonly isMirrored: boolean;
}

/**
 * The prefix keeps a face and an edge with equal keys apart.
 */
const landmarks = ({ faces, edges }: ResultBody): ReadonlyMap<string, Vec3> =>
  new Map([
    ...faces.map(({ key, centroid }) => [`face ${key}`, centroid] as const),
    ...edges.map(({ key, midpoint }) => [`edge ${key}`, midpoint] as const),
  ]);

const frameThrough = ([origin, far, side]: readonly [Vec3, Vec3, Vec3]): readonly [Vec3, Vec3, Vec3] => {
  const along = vecNormalize(vecSub(far, origin));
  const normal = vecNormalize(vecCross(along, vecSub(side, origin)));
  return [along, vecCross(normal, along), normal];
};

/** How a body was moved, turned or mirrored as a whole; null when its shape has changed. */
export function bodyMotion(before: ResultBody, after: ResultBody): BodyMotion | null {
  const places = landmarks(after);
  const pairs = Array.from(landmarks(before), ([name, from]) => ({ from, to: places.get(name) }));
  const known = pairs.flatMap(({ from, to }) => (to ? [{ from, to }] : []));
  const [first] = known;
  // A single name lost or added means another shape.
  if (!first || known.length < pairs.length || known.length < places.size) return null;

  type Pair = typeof first;
  const farthest = (reach: (pair: Pair) => number): Pair =>
    known.reduce((best, pair) => (reach(pair) > reach(best) ? pair : best));
  const far = farthest(({ from }) => vecDistance(from, first.from));
  const lever = vecSub(far.from, first.from);
  const offLine = ({ from }: Pair): number => vecLength(vecCross(lever, vecSub(from, first.from)));
  const side = farthest(offLine);
  // The cross product is the lever's length times the distance from its line, so this asks for
  // more than 0.01 off the line; when all points coincide, 0 <= 0 gives null.
  if (offLine(side) <= SAME_PLACE * vecLength(lever)) return null;

  const old = frameThrough([first.from, far.from, side.from]);
  const [along, across, normal] = frameThrough([first.to, far.to, side.to]);
  for (const isMirrored of [false, true]) {
    // The three points fit a turn and a mirroring alike; only points off their plane decide. If
    // there are none, the turn wins, being tried first.
    const now = [along, across, isMirrored ? vecNegate(normal) : normal];
    const carry = (point: Vec3): Vec3 => {
      const offset = vecSub(point, first.from);
      return old.map((axis, index) => vecScale(now[index] ?? normal, vecDot(offset, axis))).reduce(vecAdd, first.to);
    };
    if (known.every(({ from, to }) => vecDistance(carry(from), to) <= SAME_PLACE)) return { carry, isMirrored };
  }
  return null;
}
