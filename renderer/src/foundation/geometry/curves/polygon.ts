import { cross2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** Whether the closed polygon holds the point; one on its boundary may fall either way. */
export function pointInPolygon(point: Vec2, polygon: readonly Vec2[]): boolean {
  const x = point[0];
  const y = point[1];
  let inside = false;
  let from = polygon.at(-1);
  for (const to of polygon) {
    if (from && to[1] > y !== from[1] > y) {
      const crossing = to[0] + ((from[0] - to[0]) * (y - to[1])) / (from[1] - to[1]);
      if (x < crossing) inside = !inside;
    }
    from = to;
  }
  return inside;
}

/** How often the closed polygon runs around the point, counter-clockwise. */
export function windingNumber([x, y]: Vec2, polygon: readonly Vec2[]): number {
  let turns = 0;
  let from = polygon.at(-1);
  for (const to of polygon) {
    const rises = from !== undefined && to[1] > y && from[1] <= y;
    const falls = from !== undefined && to[1] <= y && from[1] > y;
    if (from && (rises || falls)) {
      const isLeftOfIt = cross2(sub2(to, from), [x - from[0], y - from[1]]) > 0;
      if (isLeftOfIt === rises) turns += rises ? 1 : -1;
    }
    from = to;
  }
  return turns;
}
