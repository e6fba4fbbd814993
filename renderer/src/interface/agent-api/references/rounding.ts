import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** Answers give numbers to so many decimals, which hides what computing in binary adds. */
export const EXACT_DECIMALS = 9;

export function roundDecimals(value: number, decimals = 2): number {
  const factor = 10 ** decimals;
  return Math.round(value * factor) / factor;
}

export const roundVec = ([x, y, z]: Vec3, decimals: number): Vec3 => [
  roundDecimals(x, decimals),
  roundDecimals(y, decimals),
  roundDecimals(z, decimals),
];
