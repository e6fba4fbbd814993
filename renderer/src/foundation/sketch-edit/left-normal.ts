import type { Vec2 } from "#foundation/basics/math/vec2.ts";

/** Turned a quarter turn to the left. */
export const leftNormal = ([x, y]: Vec2): Vec2 => [-y, x];
