import type { Vec3 } from "./vec3.ts";

/** To a thousandth, as picked and dragged values are stored; never −0. */
export const round3 = (value: number): number => Math.round(value * 1000) / 1000 + 0;

export const roundPoint = ([x, y, z]: Vec3): Vec3 => [round3(x), round3(y), round3(z)];
