/*
 * Checks that drawing more curves into a sketch doesn't change the faces of an extrusion that
 * already uses it. A test evaluates the sketch and extrusion once as they are and once after an
 * edit, then compares the bodies. The edit goes through withDrawn, which replaces the sketch and
 * lets the later steps follow it. All tests share one kernel session, opened before they are
 * declared.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import { afterSketchEdit } from "#foundation/model/profiles/following/after-sketch-edit.ts";
import { withFollowing } from "#foundation/model/profiles/following/follow-regions.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

registerDocumentModel();
const session = await openKernelSession();

/** With a round end on the right. */
const OUTLINE: WrittenSketch = {
  points: { a: [0, 0], b: [40, 0], c: [40, 24], d: [0, 24], m: [40, 12] },
  curves: { front: line("a", "b"), end: arc("m", "b", "c"), back: line("c", "d"), left: line("d", "a") },
};
const PLATE = together(OUTLINE, circles([30, 12, 4]));
/**
 * The points are named after the line, so "x" gives x0 and x1, and two spokes in one sketch don't
 * clash.
 */
const spoke = (name: string, from: Vec2, to: Vec2): WrittenSketch => ({
  points: { [`${name}0`]: from, [`${name}1`]: to },
  curves: { [name]: line(`${name}0`, `${name}1`) },
});
const BESIDE: WrittenSketch = {
  points: { p: [10, 0], q: [10, -8], r: [25, -8], s: [25, 0] },
  curves: { pq: line("p", "q"), qr: line("q", "r"), rs: line("r", "s") },
};

/** The steps once the sketch holds the plate and that. */
function withDrawn(steps: readonly [SketchFeature, ExtrudeFeature], drawn: WrittenSketch): readonly FeatureRecord[] {
  const [{ id }, ...others] = steps;
  // Keeps the id, so that the extrusion still refers to this sketch. PLATE brings its circle
  // along: steps that began with the bare OUTLINE gain the hole in the same edit.
  const edited = sketchStep(id, together(PLATE, drawn));
  return withFollowing([edited, ...others], afterSketchEdit(steps, edited));
}

it.each<[what: string, drawn: WrittenSketch]>([
  ["a line from the middle of a side", spoke("x", [20, 0], [20, -15])],
  ["lines from both sides of one", together(spoke("x", [10, 0], [10, -15]), spoke("y", [25, 0], [25, 5]))],
  ["a line from a round side", spoke("x", [52, 12], [60, 12])],
  ["a line from a hole", spoke("x", [34, 12], [36, 12])],
  ["a line from a side to a hole", spoke("x", [30, 0], [30, 8])],
  ["another profile beside it", BESIDE],
])("an extrusion keeps its faces when %s is drawn in its sketch", async (_, drawn) => {
  // The region goes by the names of its outer curves; the circle isn't among them.
  const profile = { kind: "sketch", featureId: "s", regions: ["back+end+front+left"] } as const;
  const steps = [sketchStep("s", PLATE), extrudeStep("a", "s", { profile })] as const;
  const before = await session.evaluate(steps);
  const after = await session.evaluate(withDrawn(steps, drawn));
  // Number and order of the faces count too, while areas may differ by less than 5e-7.
  expect(after.bodies.map(({ faces }) => faces)).toEqual(
    before.bodies.map(({ faces }) =>
      faces.map(({ key, area }) => expect.objectContaining({ key, area: expect.closeTo(area, 6) })),
    ),
  );
});

const keysAfter = async (features: readonly FeatureRecord[]) =>
  (await session.evaluate(features)).bodies.flatMap(({ faces }) => faces.map(({ key }) => key));

it("a line and a hole that one edit adds leave the sides whole and the hole open", async () => {
  const steps = [sketchStep("s", OUTLINE), extrudeStep("a", "s")] as const;
  const before = await keysAfter(steps);
  const after = await keysAfter(withDrawn(steps, spoke("x", [20, 0], [20, -15])));
  // The one new face is the wall of the hole. A front side split at [20, 0] or a filled hole would
  // change this list.
  expect(after.toSorted()).toEqual([...before, "a:side:0:circle0"].toSorted());
});
