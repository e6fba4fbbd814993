/*
 * Solves a lever twice, handing the first result to the second solve as `shown`, and compares
 * where one corner of its tip ends up.
 */
import { expect, test } from "vitest";

import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

/** As it was drawn, for these sizes of its grip. */
const lever = (length: number, width: number) =>
  writtenSketch({
    points: { a: [-60, 9], b: [30, 9], c: [70, 5], d: [70, -5], e: [30, -9], f: [-60, -9], m: [-60, 0] },
    curves: {
      end: arc("m", "a", "f"),
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      de: line("d", "e"),
      ef: line("e", "f"),
    },
    constraints: ["horizontal ab", "vertical cd", "horizontal ef", "tangent ab end", "tangent ef end"],
    dimensions: { tip: "distance cd = 10", length: `distance ab = ${length}`, width: `distance ab ef = ${width}` },
  });

// The grip is drawn 90 long, from -60 to 30, so a length of 60 brings `c` from 70 to 40. The
// second solve gets the points as drawn again, with `c` at 70: only `shown` tells it of the 40.
// Rounding allows for small shifts.
test("the tip that came nearer with a shorter grip stays there when the grip gets wider", async () => {
  const { sketch: shorter } = await sketchSolver.solve({ sketch: lever(60, 18) });
  const { sketch: wider } = await sketchSolver.solve({ sketch: lever(60, 28), shown: shorter });
  const tips = [shorter, wider].map((sketch) => pointOf(entityMap(sketch), "c")?.map(Math.round));
  expect(tips).toEqual([
    [40, 5],
    [40, 5],
  ]);
});
