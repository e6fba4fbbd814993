import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { circle, line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

/** A plate with a hole, a hole that is held in its place, and one outside. */
const plate = (dimensions: Readonly<Record<string, string>>) =>
  writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [60, 40], d: [0, 40], free: [20, 20], held: [40, 20], outside: [90, 20] },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      da: line("d", "a"),
      hole: circle("free", 4),
      fixed: circle("held", 4),
      other: circle("outside", 4),
    },
    constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical da", "fixed held"],
    dimensions,
  });

test.each<[string, Readonly<Record<string, string>>, Vec2]>([
  ["goes along with a plate of a given size", { wide: "distance ab = 60", high: "distance bc = 40" }, [30, 25]],
  ["goes along the way that the plate doesn't stretch", { wide: "distance ab = 60" }, [30, 20]],
  ["stays where it is when the plate is made larger", {}, [20, 20]],
])("a hole %s", async (_what, dimensions, place) => {
  const drag = [{ pointId: "c", target: [70, 45] }] as const;
  const after = entityMap((await sketchSolver.solve({ sketch: plate(dimensions), drag })).sketch);
  expect(["c", "free", "held", "outside"].map((id) => pointOf(after, id)?.map((value) => roundTo(value, 6)))).toEqual([
    [70, 45],
    place,
    [40, 20],
    [90, 20],
  ]);
});
