import { vecMix, type Vec3 } from "#foundation/basics/math/vec3.ts";

const WITHIN: Vec3 = [0.2, 0.72, 0.38];
/** At the tolerance, and at the end of the range. */
const EXCESS: readonly [Vec3, Vec3] = [
  [0.96, 0.74, 0.12],
  [0.86, 0.15, 0.15],
];
const MISSING: readonly [Vec3, Vec3] = [
  [0.3, 0.72, 0.96],
  [0.18, 0.28, 0.9],
];

/** Red, green and blue from 0 to 1. */
export function deviationColour(deviation: number, tolerance: number, range: number): Vec3 {
  const beyond = Math.abs(deviation) - tolerance;
  if (beyond <= 0) return WITHIN;
  const ends = deviation > 0 ? EXCESS : MISSING;
  return vecMix(ends[0], ends[1], Math.min(1, beyond / Math.max(1e-9, range - tolerance)));
}
