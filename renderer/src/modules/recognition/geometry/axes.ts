/*
 * Basic geometry of lines and directions for the recognition code: distances and heights relative
 * to an axis, comparison of axes, and frames built from a normal. Parallelism is judged on the dot
 * product alone, so directions have to be unit vectors, and two opposite senses count as the same
 * line.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import {
  footOnLine,
  leadingPositive,
  vecAcross,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecSub,
  WORLD_DIRECTIONS,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

/**
 * A line through a point. The direction must have unit length, since heights are plain dot
 * products with it and are not divided by its length.
 */
export interface Axis {
  readonly origin: Vec3;
  readonly dir: Vec3;
}

export const isNear = (a: number, b: number, tolerance = 1e-4): boolean => Math.abs(a - b) <= tolerance;

/** Of unit vectors, in either sense. */
export const isParallel = (a: Vec3, b: Vec3): boolean => Math.abs(vecDot(a, b)) >= 1 - 1e-6;

export const distanceToLine = (point: Vec3, { origin, dir }: Axis): number =>
  vecLength(vecAcross(vecSub(point, origin), dir));

export const heightAlong = (point: Vec3, { origin, dir }: Axis): number => vecDot(vecSub(point, origin), dir);

export const pointAtHeight = ({ origin, dir }: Axis, height: number): Vec3 => [
  origin[0] + dir[0] * height,
  origin[1] + dir[1] * height,
  origin[2] + dir[2] * height,
];

export const sameAxis = (a: Axis, b: Axis, tolerance: number): boolean =>
  isParallel(a.dir, b.dir) && distanceToLine(b.origin, a) <= tolerance;

/**
 * Adding 0 turns -0 into 0 and leaves other numbers as they are.
 */
const withoutNegativeZeros = ([x, y, z]: Vec3): Vec3 => [x + 0, y + 0, z + 0];

/** The one way to write a line, whichever of its points and senses is given. */
export const canonicalAxis = ({ origin, dir }: Axis): Axis => ({
  origin: withoutNegativeZeros(footOnLine([0, 0, 0], origin, dir)),
  dir: withoutNegativeZeros(leadingPositive(dir)),
});

/** The world axis that a direction runs along. */
export const axisIndex = (dir: Vec3): 0 | 1 | 2 | undefined =>
  ([0, 1, 2] as const).find((axis) => Math.abs(dir[axis]) >= 1 - 1e-6);

/**
 * On a tie the lower index wins, so (0, 0, 1) gives 0.
 */
export function leastAlignedIndex(dir: Vec3): 0 | 1 | 2 {
  const [x, y, z] = [Math.abs(dir[0]), Math.abs(dir[1]), Math.abs(dir[2])];
  if (x <= y && x <= z) return 0;
  return y <= z ? 1 : 2;
}

/**
 * Starting from the least aligned world axis ensures that something is left to normalize once the
 * part along the normal is gone. Together u, v and the normal are right-handed.
 */
export function perpendicularBasis(normal: Vec3): { readonly u: Vec3; readonly v: Vec3 } {
  const u = vecNormalize(vecAcross(WORLD_DIRECTIONS[leastAlignedIndex(normal)], normal));
  return { u, v: vecCross(normal, u) };
}

export const frameAlong = (origin: Vec3, normal: Vec3): PlaneFrame => ({
  origin,
  normal,
  ...perpendicularBasis(normal),
});

export const directionText = (dir: Vec3): string => dir.map((part) => roundTo(part, 3).toFixed(3)).join(", ");
