/*
 * Checks how splines close, which points they store and how smooth a closed fit spline is. The
 * first test goes through splineEdit and compares the stored entity; the others build closed
 * curves straight on a composer and compare their geometry.
 */
import { expect, it } from "vitest";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";

import { curvesAddedBy } from "./added-curves.ts";
import { addSplineToComposer, splineEdit } from "./spline.ts";

const at = (...pos: Vec2) => ({ pos });

it("closes on its first point, and shows as the one new curve", () => {
  // Takes up p1 to p3 and the first spline id, so the next edit has to continue with p4 and s2.
  const drawn = splineEdit(EMPTY_SKETCH, [at(0, 0), at(5, 5), at(9, 0)], "control", { construction: false }).sketch;
  // Both ends name p1, so four places add only p4 and p5; the handles then become p6 and p7.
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

function closedThrough([start = [0, 0], ...others]: readonly Vec2[]): Curve2D {
  const composer = new SketchComposer(EMPTY_SKETCH);
  // The point is added once and passed as both first and last place, because closing goes by the
  // point's id.
  const first = { pos: start, pointId: composer.addPoint(start) };
  addSplineToComposer(composer, [first, ...others.map((pos) => ({ pos })), first], "fit");
  return sketchCurves(composer.data)[0]?.curve ?? { kind: "bezier", segs: [] };
}

it.each([3, 5])("closes through %i points without a corner, and alike wherever it begins", (count) => {
  const points = [at(19, 1), at(4, 11), at(-16, 6), at(-9, -8), at(7, -7)].slice(0, count).map(({ pos }) => pos);
  const [curve, other] = [closedThrough(points), closedThrough([...points.slice(1), ...points.slice(0, 1)])];
  // Equal tangents at both ends mean that the curve passes its joint without a corner.
  expect(dist2(curveTangent(curve, 0), curveTangent(curve, 1))).toBeLessThan(1e-9);
  // The same t falls elsewhere on a loop that begins one point later, so places are compared by
  // distance.
  for (const t of [0.05, 0.5, 0.95])
    expect(closestPointOnCurve(other, curvePoint(curve, t)).distance).toBeLessThan(1e-6);
});
