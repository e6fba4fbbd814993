import { vecAdd, vecDistance, vecScale, WORLD_DIRECTIONS, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

/** The functions below give the ends of lines, two for each. */
type LineEnds = readonly Vec3[];

/** How large a mark on these bodies is, in millimetres. */
export const markSize = (bodies: readonly Bounds[]): number =>
  Math.min(5, 0.03 * Math.max(1, ...bodies.map(({ min, max }) => vecDistance(min, max))));

export const crossAt = (centre: Vec3, size: number): LineEnds =>
  WORLD_DIRECTIONS.flatMap((axis) => [-size, size].map((by) => vecAdd(centre, vecScale(axis, by))));

/** A gap that was measured between two bodies: a line, and a cross at either end. */
export const gapLines = (from: Vec3, to: Vec3, size: number): LineEnds => [
  from,
  to,
  ...[from, to].flatMap((end) => crossAt(end, 0.4 * size)),
];
