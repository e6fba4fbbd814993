/*
 * Checks that the measured distance and the offset agree on size and sign: a curve offset by the
 * distance measured to a pointer has to pass through that pointer. A line, an arc, an ellipse and
 * a spline each go through the same round trip, and then the arrow is checked against the measure.
 */
import { expect, it } from "vitest";

import { add2, scale2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { aslant, aslantSketch } from "#test/support/sketch/edited-sketch.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { offsetSketchCurves } from "./offset-curves.ts";
import { offsetArrow, signedOffsetDistance } from "./signed-distance.ts";

const points = { o: [0, 0], a: [10, 0], b: [0, 8], c: [-10, 0] } as const;
const curves: WrittenSketch["curves"] = {
  line: { kind: "line", a: "a", b: "b" },
  arc: { kind: "arc", center: "o", start: "a", end: "c" },
  ellipse: { kind: "ellipse", center: "o", major: "a", minor: "b" },
  spline: { kind: "spline", mode: "fit", points: ["c", "b", "a"] },
};

it.each(Object.entries(curves))("measures how far to offset a %s to reach the pointer", (id, curve) => {
  const sketch = aslantSketch({ points, curves: { [id]: curve } });
  for (const pointer of [
    [3, 6],
    [4, 9],
  ].map(([x = 0, y = 0]) => aslant([x, y]))) {
    const edit = offsetSketchCurves(sketch, [
      { curveId: id, distance: signedOffsetDistance(sketch, id, pointer), single: true },
    ]);
    // The new curve comes last. Without an edit this is the source curve, which misses the
    // pointer, so the test fails.
    const added = sketchCurves(edit?.sketch ?? sketch).at(-1);
    expect(added && closestPointOnCurve(added.curve, pointer).distance).toBeCloseTo(0, 3);
  }
  const { at, left } = offsetArrow(sketch, id) ?? { at: [0, 0], left: [0, 0] };
  // Two units along the arrow must measure as +2, which ties its direction to positive distances.
  expect(signedOffsetDistance(sketch, id, add2(at, scale2(left, 2)))).toBeCloseTo(2, 6);
});
