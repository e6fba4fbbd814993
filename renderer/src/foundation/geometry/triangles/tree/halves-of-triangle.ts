/*
 * Cuts a triangle into two of equal area that keep its winding.
 */
import { vecDistance, vecMix } from "#foundation/basics/math/vec3.ts";

import type { Triangle } from "./triangle-distance.ts";

/** Across its longest side. */
export function halvesOfTriangle([a, b, c]: Triangle): readonly [Triangle, Triangle] {
  const [ab, bc, ca] = [vecDistance(a, b), vecDistance(b, c), vecDistance(c, a)];
  // Renames the corners in cyclic order until ab is longest, after two turns at most.
  if (ab < Math.max(bc, ca)) return halvesOfTriangle([b, c, a]);
  const middle = vecMix(a, b, 0.5);
  return [
    [a, middle, c],
    [middle, b, c],
  ];
}
