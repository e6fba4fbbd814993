/*
 * Checks when a cut reuses a point, when it adds one, and when the new point is also constrained
 * to the crossing curve.
 */
import { expect, it } from "vitest";

import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "./composer.ts";
import { pointAtCut } from "./point-at-cut.ts";

it("takes the point that is there, and else holds a new one on the crossing curve where the solver can", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [a, b] = [composer.addPoint([0, 0]), composer.addPoint([10, 0])];
  const line = composer.addLine(a, b);
  composer.add({ id: "s1", kind: "spline", mode: "fit", points: [a, b] });
  // 1e-7 away is within the tolerance of 1e-3, so `b` is reused.
  expect(pointAtCut(composer, { point: [10, 1e-7], by: line })).toBe(b);
  const cut = pointAtCut(composer, { point: [4, 0], by: line });
  pointAtCut(composer, { point: [5, 0], by: "s1" });
  pointAtCut(composer, { point: [6, 0], by: "t1.0" });
  // The spline and `t1.0`, which names no entity here, add points but no constraints.
  expect(composer.constraints.items).toEqual([{ id: "k1", kind: "pointOnObject", refs: [cut, line] }]);
  expect(composer.result().optional).toEqual(["k1"]);
});
