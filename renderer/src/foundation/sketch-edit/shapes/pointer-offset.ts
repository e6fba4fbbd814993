import { add2, cross2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** How far a position lies from the line through a and b: positive on the left, 0 for a line without length. */
export const offsetFromLine = (a: Vec2, b: Vec2, position: Vec2): number =>
  cross2(normalize2(sub2(b, a)), sub2(position, a));

/** The same, but by a typed size when there is one; the pointer then only picks the side, and on the line the left. */
export function pointerOffset(a: Vec2, b: Vec2, pointer: Vec2, typed?: number): number {
  const offset = offsetFromLine(a, b, pointer);
  if (typed === undefined) return offset;
  return offset < 0 ? -Math.abs(typed) : Math.abs(typed);
}

/** The point at that distance on the way to another; along the x axis when both are the same. */
export function pointToward(from: Vec2, to: Vec2, distance: number): Vec2 {
  const way = sub2(to, from);
  const direction: Vec2 = way[0] === 0 && way[1] === 0 ? [1, 0] : normalize2(way);
  return add2(from, scale2(direction, distance));
}
