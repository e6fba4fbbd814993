import { roundTo } from "./round-to.ts";
import type { Vec3 } from "./vec3.ts";

/** To a thousandth, as picked and dragged values are stored; never −0. */
export const round3 = (value: number): number => roundTo(value, 3);

export const roundPoint = ([x, y, z]: Vec3): Vec3 => [round3(x), round3(y), round3(z)];
