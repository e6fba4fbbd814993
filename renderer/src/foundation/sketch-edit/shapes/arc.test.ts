/*
 * Checks the arc helpers on small cases that can be worked out by hand, first the plain geometry,
 * then what reaches a composer and how a line's free end is found.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, isFullCircle } from "#foundation/geometry/curves/curve.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";

import { arcBulgePoint, arcPreview, arcThroughThree, singleLineAt, tangentArcCentre } from "./arc.ts";

// The pointer's 9 along the chord has no effect, as the bulge sits over the middle at 5. On the
// chord itself a typed height goes to the left, and 0.005 is too flat for an arc.
it.each<[Vec2, height: number | undefined, bulge: Vec2 | undefined]>([
  [[9, 3], undefined, [5, 3]],
  [[9, -3], undefined, [5, -3]],
  [[9, -3], 4, [5, -4]],
  [[9, 0], 4, [5, 4]],
  [[9, 0.005], undefined, undefined],
])("bulges to the pointer's side: %j, typed %s", (pointer, height, bulge) => {
  expect(arcBulgePoint([0, 0], [10, 0], pointer, height)).toEqual(bulge);
  expect(arcBulgePoint([0, 0], [0.05, 0], pointer, height)).toBeUndefined();
});

// For [4, 4] the radius is 32 / 8 = 4 to the left; for [-4, -4] it comes out as -4, which puts the
// center on the right and turns the arc clockwise.
it.each<[end: Vec2, ReturnType<typeof tangentArcCentre>]>([
  [[4, 4], { center: [0, 4], ccw: true }],
  [[-4, -4], { center: [0, -4], ccw: false }],
  [[7, 0], undefined],
])("leaves a point along a tangent for %j", (end, arc) => {
  expect(tangentArcCentre([0, 0], [3, 0], end)).toEqual(arc);
});

it("draws the preview of an arc to the pointer's direction, and a whole turn as an open arc", () => {
  const arc = arcPreview([1, 1], [3, 1], [1, -9]);
  expect(curvePoint(arc, 1).map((value) => value.toFixed(9))).toEqual(["1.000000000", "-1.000000000"]);
  expect(arc.sweep).toBeCloseTo(1.5 * Math.PI);
  // The pointer lies in the direction of the start, so the sweep of 0 becomes a turn just short of
  // full.
  const round = arcPreview([1, 1], [3, 1], [5, 1]);
  expect(round.sweep).toBeCloseTo(2 * Math.PI);
  expect(isFullCircle(round)).toBe(false);
});

it("runs counter-clockwise whichever way it is drawn, and never through points in a line", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [from, to] = [{ pos: [0, 0] as Vec2 }, { pos: [10, 0] as Vec2 }];
  expect(arcThroughThree(composer, from, [5, 0], to)).toBeUndefined();
  // The circle is worked out before any point is added, so a refusal leaves nothing behind.
  expect(composer.data).toEqual(EMPTY_SKETCH);
  // Passing below is counter-clockwise from p1 to p2; passing above is clockwise, so the new
  // points p4 and p5 swap places.
  const below = composer.entities.get(arcThroughThree(composer, from, [5, -5], to) ?? "");
  const above = composer.entities.get(arcThroughThree(composer, from, [5, 5], to) ?? "");
  expect([below, above]).toMatchObject([
    { start: "p1", end: "p2" },
    { start: "p5", end: "p4" },
  ]);
});

it("starts along a line only where that line ends alone", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [a, b, c] = [composer.addPoint([0, 0]), composer.addPoint([10, 0]), composer.addPoint([10, 9])];
  const line = composer.addLine(a, b);
  composer.addLine(b, c);
  // A circle about the point doesn't end there, so it doesn't count against the line.
  composer.addCircle(a, 2);
  expect(singleLineAt(composer.data, a)?.id).toBe(line);
  expect(singleLineAt(composer.data, b)).toBeUndefined();
});
