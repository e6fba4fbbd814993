/*
 * Checks how points are disconnected: where curves share a point, where a coincident constraint
 * joins two, and where a pattern's own line must not count. The expected ids rely on the composer
 * numbering points in the order they are added, which `star` fixes as p1 for the shared point and
 * p2 to p5 for the rest.
 */
import { expect, it } from "vitest";

import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";

import { disconnectSketchPoints } from "./disconnect.ts";
import { linearSketchPattern } from "./linear-pattern.ts";

const REFUSED = { reason: "Select a point where curves meet (or a coincident constraint) to disconnect." };

/** Two lines and an arc that meet in (10, 0), the first running on into the arc. */
function star() {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const shared = composer.addPoint([10, 0]);
  // The arguments run first, so (0, 0) becomes p2 before the line exists.
  const first = composer.addLine(composer.addPoint([0, 0]), shared);
  const arc = composer.addArc(composer.addPoint([10, 5]), shared, composer.addPoint([15, 5]));
  const last = composer.addLine(shared, composer.addPoint([12, -8]));
  return { composer, shared, first, arc, last };
}

it("leaves the point to the first curve and gives the others points of their own", () => {
  const { composer, shared, first, arc, last } = star();
  composer.constrain("tangent", [first, arc]);
  const kept = composer.constrain("perpendicular", [first, last]);
  const edit = disconnectSketchPoints(composer.data, [shared]);
  if ("reason" in edit) throw new Error(edit.reason);
  const byId = new Map(edit.sketch.entities.map((entity) => [entity.id, entity]));
  // The first line keeps p1 as its end; the arc and the last line get p6 and p7, in the order the
  // curves were added.
  expect([byId.get(first), byId.get(arc), byId.get(last)]).toMatchObject([{ b: shared }, { start: "p6" }, { a: "p7" }]);
  expect([byId.get("p6"), byId.get("p7")]).toMatchObject([
    { x: 10, y: 0 },
    { x: 10, y: 0 },
  ]);
  // The tangency needed the shared point and goes with it; the right angle holds between lines
  // that don't meet, so it stays.
  expect(edit.sketch.constraints.map(({ id }) => id)).toEqual([kept]);
  expect(edit.select).toEqual([shared, "p6", "p7"]);
});

it("parts coincident points, named by their constraint or by one of them", () => {
  const { composer, first } = star();
  const end = composer.pointFor({ pos: [0, 0], pointId: "origin" });
  composer.addLine(end, composer.addPoint([0, 9]));
  // k1 is the coincident constraint that `pointFor` made with the origin. Only one curve ends in
  // `end`, so just the constraint goes.
  for (const id of ["k1", end]) {
    const edit = disconnectSketchPoints(composer.data, [id]);
    expect("sketch" in edit && edit.sketch.constraints).toEqual([]);
  }
  // A line has no position, and p2 carries a single curve and no constraint.
  expect(disconnectSketchPoints(composer.data, [first, "p2"])).toEqual(REFUSED);
});

it("leaves a pattern hanging on what it repeats", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const center = composer.addPoint([1, 1]);
  const circle = composer.addCircle(center, 1);
  const pattern = linearSketchPattern(composer.data, [circle], { direction: [1, 0], spacing: 5, count: 3 });
  // Without the pattern's direction lines, the circle is the only curve at its centre.
  expect(disconnectSketchPoints(pattern?.sketch ?? EMPTY_SKETCH, [center])).toEqual(REFUSED);
});
