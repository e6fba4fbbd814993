import {
  vecAdd,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  WORLD_DIRECTIONS,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import type { Cluster } from "./clusters.ts";

export const EXPLODE_EPSILON = 1e-6;

const SPREAD_GAIN = 1.5;
const RADIUS_GAIN = 0.45;
const LEVEL_DECAY = 0.8;
const CENTRE_TOLERANCE = 0.05;
const GOLDEN_ANGLE = Math.PI * (3 - Math.sqrt(5));

type Child = Pick<Cluster, "bounds" | "centre" | "radius" | "telescopeAxis">;

const sizeOf = ({ bounds }: Pick<Cluster, "bounds">): Vec3 => vecSub(bounds.max, bounds.min);
const signOf = (value: number, otherwise: number): number =>
  Math.abs(value) > EXPLODE_EPSILON ? Math.sign(value) : otherwise;

/** The first of the largest. */
const largestAt = (values: readonly number[]): 0 | 1 | 2 => {
  const at = values.indexOf(Math.max(...values));
  return at === 1 || at === 2 ? at : 0;
};

function telescopeOf({ telescopeAxis }: Child): Vec3 | null {
  if (!telescopeAxis) return null;
  return vecLength(telescopeAxis) > 1e-9 ? vecNormalize(telescopeAxis) : [0, 0, 1];
}

/**
 * How far a group goes from the middle of its parent. `centred` counts those that sit right in the middle: the first of
 * them stays (null), the others leave to either side in turn.
 */
export function spreadVector(parent: Child, child: Child, level: number, centred: number | null): Vec3 | null {
  const decay = LEVEL_DECAY ** (level - 1);
  const axis = telescopeOf(child);
  const offset = vecSub(child.centre, parent.centre);
  const reach = RADIUS_GAIN * child.radius;
  const away = vecLength(offset);
  if (away > Math.max(CENTRE_TOLERANCE * parent.radius, EXPLODE_EPSILON)) {
    if (!axis) return vecScale(offset, ((SPREAD_GAIN * away + reach) * decay) / away);
    const along = vecDot(offset, axis);
    const travel = Math.max(Math.abs(along), away / 2) * SPREAD_GAIN + 2 * reach;
    return vecScale(axis, signOf(along, 1) * travel * decay);
  }
  if (centred === null) return offCentreVector(parent, child, axis, offset, decay);
  return centred === 0 ? null : centredVector(parent, child, axis, centred, decay);
}

/** How far off the middle it is along each axis, as a share of the parent. */
const offCentreShares = (parent: Child, offset: Vec3): readonly number[] =>
  sizeOf(parent).map((size, axis) => (size > EXPLODE_EPSILON ? Math.abs(offset[axis] ?? 0) / size : 0));

/** Whether a group sits so much in the middle that nothing says which way it leaves. */
export function sitsInMiddle(parent: Child, child: Child): boolean {
  const offset = vecSub(child.centre, parent.centre);
  return (
    vecLength(offset) <= Math.max(CENTRE_TOLERANCE * parent.radius, EXPLODE_EPSILON) &&
    Math.max(...offCentreShares(parent, offset)) <= CENTRE_TOLERANCE
  );
}

function offCentreVector(parent: Child, child: Child, axis: Vec3 | null, offset: Vec3, decay: number): Vec3 {
  const at = largestAt(offCentreShares(parent, offset));
  const side = Math.sign(offset[at]);
  const travel =
    (SPREAD_GAIN * Math.abs(offset[at]) + Math.min(RADIUS_GAIN * child.radius, 1.8 * sizeOf(parent)[at])) * decay;
  return axis
    ? vecScale(axis, signOf(vecDot(offset, axis), side) * travel)
    : vecScale(WORLD_DIRECTIONS[at] ?? [0, 0, 1], side * travel);
}

function centredVector(parent: Child, child: Child, axis: Vec3 | null, count: number, decay: number): Vec3 {
  const size = sizeOf(child);
  const at = largestAt(size);
  const travel = (sizeOf(parent)[at] + size[at]) * 0.55 * Math.ceil(count / 2) * decay;
  if (travel > EXPLODE_EPSILON)
    return vecScale(axis ?? WORLD_DIRECTIONS[at] ?? [0, 0, 1], count % 2 === 1 ? travel : -travel);
  const [first = [1, 0, 0], second = [0, 1, 0]] = WORLD_DIRECTIONS.filter((_, other) => other !== at);
  const turn = count * GOLDEN_ANGLE;
  const way = vecAdd(vecScale(first, Math.cos(turn)), vecScale(second, Math.sin(turn)));
  return vecScale(way, Math.max(child.radius, EXPLODE_EPSILON));
}
