/*
 * Goes down the tree from the root, passing over boxes more than `reach` from the point along some
 * axis. The test gets every triangle of a leaf that remains, so it must check nearness itself, and
 * it must not search the same tree, whose `stack` is in use.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { TriangleTree } from "./triangle-tree.ts";

/** Whether one of the triangles around a point passes the test, which is given their places in `tri`. */
export function someAround(
  { bounds, first, count, stack, triangleCount }: TriangleTree,
  point: Vec3,
  reach: number,
  test: (at: number) => boolean,
): boolean {
  const isAway = (node: number): boolean => {
    for (let axis = 0; axis < 3; axis++) {
      const value = point[axis] ?? 0;
      if ((bounds[6 * node + axis] ?? 0) > value + reach) return true;
      if ((bounds[6 * node + 3 + axis] ?? 0) < value - reach) return true;
    }
    return false;
  };
  let waiting = Math.min(1, triangleCount);
  stack[0] = 0;
  while (waiting > 0) {
    const node = stack[--waiting] ?? 0;
    if (isAway(node)) continue;
    const start = first[node] ?? 0;
    const end = start + (count[node] ?? 0);
    // An inner node: its first child is pushed last and so visited first.
    if (end === start) {
      stack[waiting++] = start + 1;
      stack[waiting++] = start;
    }
    for (let at = start; at < end; at++) if (test(at)) return true;
  }
  return false;
}
