/*
 * Drags one corner of a triangle whose side has a given distance from a level edge, and checks
 * that the edge and the whole side move along.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

test("a side with a distance from a level edge stays parallel to it while its corner is dragged", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [120, 0], t: [50, 15], u: [60, 15], v: [55, 25] },
    curves: { edge: line("a", "b"), side: line("t", "u"), uv: line("u", "v"), vt: line("v", "t") },
    constraints: ["horizontal edge"],
    dimensions: { gap: "distance edge side = 15" },
  });
  const answer = await sketchSolver.solve({ sketch, drag: [{ pointId: "u", target: [60, 20] }] });
  const places = ["a", "b", "t", "u"].map((id) => pointOf(entityMap(answer.sketch), id)?.map((x) => roundTo(x, 6)));
  // With u taken from 15 to 20 and a gap of 15, the edge comes to 5. That t is at 20 as well shows
  // that the side didn't turn.
  expect(places).toEqual([
    [0, 5],
    [120, 5],
    [50, 20],
    [60, 20],
  ]);
});
