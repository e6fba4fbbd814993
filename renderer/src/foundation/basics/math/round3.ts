import { roundTo } from "./round-to.ts";
import type { Vec3 } from "./vec3.ts";

/** To a thousandth, as picked and dragged values are stored; never −0. */
export const round3 = (value: number): number => roundTo(value, 3);

export const roundPoint = ([x, y, z]: Vec3, decimals = 3): Vec3 => [
  roundTo(x, decimals),
  roundTo(y, decimals),
  roundTo(z, decimals),
];
