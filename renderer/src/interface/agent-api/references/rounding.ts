import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** Answers give numbers to so many decimals, which hides what computing in binary adds. */
export const EXACT_DECIMALS = 9;

export const roundDecimals = (value: number, decimals = 2): number => roundTo(value, decimals);

export const roundVec = ([x, y, z]: Vec3, decimals: number): Vec3 => [
  roundDecimals(x, decimals),
  roundDecimals(y, decimals),
  roundDecimals(z, decimals),
];

/** For what is computed from many others, such as the places of a pose. */
export const round6 = (value: number): number => roundDecimals(value, 6);
export const roundPoint6 = (point: Vec3): Vec3 => roundVec(point, 6);
