import type { Box2 } from "#foundation/basics/math/vec2.ts";

/** Whether two boxes touch, or come within `margin` of each other. */
export const boxesOverlap = (a: Box2, b: Box2, margin: number): boolean =>
  a[0] <= b[2] + margin && b[0] <= a[2] + margin && a[1] <= b[3] + margin && b[1] <= a[3] + margin;
