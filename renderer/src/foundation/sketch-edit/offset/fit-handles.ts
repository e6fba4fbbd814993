import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** The end handles that make a fit spline through the points leave and arrive in the given unit directions. */
export function fitHandles(
  points: readonly Vec2[],
  leaving: Vec2,
  arriving: Vec2,
): readonly [start: Vec2 | undefined, end: Vec2 | undefined] {
  const [first, second] = points;
  const last = points.at(-1);
  const previous = points.at(-2);
  return [
    first && second && add2(first, scale2(leaving, dist2(first, second) / 3)),
    last && previous && sub2(last, scale2(arriving, dist2(previous, last) / 3)),
  ];
}
