/*
 * Pulls one side of a rectangle through the solver where a dimension holds a corner in place
 * sideways, and checks that no corner goes far for it.
 */
import { expect, test } from "vitest";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

test("a rectangle that may turn, with a corner that can't go to the side, keeps about its size when it is pulled there", async () => {
  const points: Record<string, Vec2> = { a: [81, 3], b: [110, 3], c: [110, 13], d: [81, 13] };
  const sketch = writtenSketch({
    points,
    curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
    constraints: ["perpendicular ab bc", "parallel ab cd", "parallel bc da"],
    dimensions: { x: "horizontalDistance origin d = 81" },
  });
  // Both ends of ab are pulled by [6, 2], about 6.3, while d has to stay at 81 across.
  const drag = [
    { pointId: "a", target: [87, 5] },
    { pointId: "b", target: [116, 5] },
  ] as const;
  const entities = entityMap((await sketchSolver.solve({ sketch, drag })).sketch);
  const ways = Object.entries(points).map(([id, start]) => dist2(start, pointOf(entities, id) ?? [Infinity, 0]));
  // About three times the pull is allowed; a missing point counts as infinitely far.
  expect(Math.max(...ways)).toBeLessThan(20);
  // Standing still would pass the limit above, so the pulled corner must also have moved.
  expect(entities.get("a")).not.toEqual(entityMap(sketch).get("a"));
});
