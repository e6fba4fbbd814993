/*
 * Checks the count of curves on a point with one sketch in which three points are used
 * differently.
 */
import { expect, it } from "vitest";

import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "./composer.ts";
import { curveUseCount } from "./curve-use-count.ts";
import { addSplineToComposer } from "./shapes/spline.ts";

it("counts each line, arc and circle on a point once, and no other curve", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [hub, end, free] = [composer.addPoint([0, 0]), composer.addPoint([5, 0]), composer.addPoint([9, 9])];
  composer.addLine(hub, end);
  composer.addCircle(hub, 2);
  // Starts and ends at the same point, which must still count once. The hub has line, circle and
  // arc, the end line and arc, and the last point only the spline.
  composer.addArc(hub, end, end);
  addSplineToComposer(
    composer,
    [
      { pos: [0, 0], pointId: hub },
      { pos: [9, 9], pointId: free },
    ],
    "control",
  );
  expect([hub, end, free].map((id) => curveUseCount(composer.data, id))).toEqual([3, 2, 0]);
});
