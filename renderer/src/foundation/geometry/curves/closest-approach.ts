import { cross2, dot2, length2, sub2 } from "#foundation/basics/math/vec2.ts";

import { curveDerivative, curvePoint, curveSecondDerivative, curveTangent, type Curve2D } from "./curve.ts";

/** The sine of the angle between the tangents below which curves run alongside one another. */
const ALONGSIDE = 0.02;

/** The difference of curvatures, times the length of the curve, below which curves may be copies of one another. */
const BEND_ALIKE = 1e-6;

export const runAlongside = (first: Curve2D, second: Curve2D, t1: number, t2: number): boolean =>
  Math.abs(cross2(curveTangent(first, t1), curveTangent(second, t2))) < ALONGSIDE;

/**
 * Where two curves that run alongside come nearest to each other or cut deepest into each other: the tangents are
 * parallel there. Nothing when they bend alike, as copies of one curve do. The answer may lie beyond an end.
 */
export function closestApproach(
  first: Curve2D,
  second: Curve2D,
  start1: number,
  start2: number,
): [t1: number, t2: number] | undefined {
  let [t1, t2] = [start1, start2];
  for (let step = 0; step < 20; step++) {
    const gap = sub2(curvePoint(first, t1), curvePoint(second, t2));
    const [d1, d2] = [curveDerivative(first, t1), curveDerivative(second, t2)];
    const [bend1, bend2] = [curveSecondDerivative(first, t1), curveSecondDerivative(second, t2)];
    const [speed1, speed2] = [length2(d1), length2(d2)];
    // Newton's method on two conditions: the gap stands square to the first curve, and the tangents are parallel.
    const [square, parallel] = [dot2(gap, d1), cross2(d1, d2)];
    const [square1, square2] = [dot2(d1, d1) + dot2(gap, bend1), -dot2(d1, d2)];
    const [parallel1, parallel2] = [cross2(bend1, d2), cross2(d1, bend2)];
    const determinant = square1 * parallel2 - square2 * parallel1;
    if (Math.abs(determinant) <= BEND_ALIKE * speed1 * speed1 * speed2 * speed2) return undefined;
    const step1 = (square2 * parallel - parallel2 * square) / determinant;
    const step2 = (parallel1 * square - square1 * parallel) / determinant;
    if (Math.abs(step1) > 0.25 || Math.abs(step2) > 0.25) return undefined;
    t1 += step1;
    t2 += step2;
    if (Math.abs(step1) + Math.abs(step2) < 1e-12) return [t1, t2];
  }
  return undefined;
}
