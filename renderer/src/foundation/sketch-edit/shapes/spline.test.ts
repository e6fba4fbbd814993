import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { curvesAddedBy } from "./added-curves.ts";
import { splineEdit } from "./spline.ts";

const at = (...pos: Vec2) => ({ pos });

it("closes on its first point, and shows as the one new curve", () => {
  const drawn = splineEdit(EMPTY_SKETCH, [at(0, 0), at(5, 5), at(9, 0)], "control", { construction: false }).sketch;
  const places = [
    { pos: [0, 0] as Vec2, pointId: "p1" },
    at(4, -6),
    at(-4, -6),
    { pos: [0, 0] as Vec2, pointId: "p1" },
  ];
  const edit = splineEdit(drawn, places, "fit", { construction: true });
  expect(edit.sketch.entities.at(-1)).toEqual({
    id: "s2",
    kind: "spline",
    mode: "fit",
    points: ["p1", "p4", "p5", "p1"],
    handles: ["p6", "p7"],
    construction: true,
  });
  const [outline, ...others] = curvesAddedBy(drawn, edit);
  expect(others).toEqual([]);
  expect([outline?.[0], outline?.at(-1)]).toEqual([
    [0, 0],
    [0, 0],
  ]);
});
