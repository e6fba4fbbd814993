/*
 * Checks mirroring on one shared shape, half a keyhole drawn up to an upright axis at x = 5. Each
 * test builds its own composer through the helper and reads the edit that comes back: which kinds
 * were added, what is selected, or that there is no edit at all. The one test that runs the solver
 * shows that the result still holds together after the axis moves.
 */
import { expect, it } from "vitest";

import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { EMPTY_SKETCH, entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";

import { SketchComposer } from "../composer.ts";

import { mirrorSketchItems } from "./mirror.ts";

/** The right half of a keyhole: from its top on an upright axis around and down to its foot on the axis. */
function halfKeyhole() {
  // Ids follow the order of the calls, and tests name them: the axis ends are p1 and p2, the arc's
  // top is p6 and the foot is p7.
  const composer = new SketchComposer(EMPTY_SKETCH);
  const axis = composer.addLine(composer.addPoint([5, -20]), composer.addPoint([5, 20]), true);
  const center = composer.addPoint([5, 0]);
  const waist = composer.addPoint([8, -4]);
  const corner = composer.addPoint([8, -14]);
  const half = [
    composer.addArc(center, waist, composer.addPoint([5, 5])),
    composer.addLine(waist, corner),
    composer.addLine(corner, composer.addPoint([5, -14])),
  ];
  return { composer, axis, center, half };
}

const kindsAdded = (before: Sketch, after: Sketch | undefined) =>
  after?.entities.slice(before.entities.length).map(({ kind }) => kind);

// Of the half's five points, three stand at x = 5 and are shared, so only the waist and the corner
// gain images: two points, then three curves.
it("joins a shape that is drawn up to the axis with its mirror image", () => {
  const { composer, axis, half } = halfKeyhole();
  const edit = mirrorSketchItems(composer.data, half, axis);
  expect(kindsAdded(composer.data, edit?.sketch)).toEqual(["point", "point", "arc", "line", "line"]);
  expect(sketchProfiles(edit?.sketch ?? EMPTY_SKETCH)).toHaveLength(1);
  expect(edit?.select).toEqual(["a2", "l4", "l5"]);
});

// The axis ends are dragged from x = 5 to x = 0, and p6 and p7 must follow because they are
// constrained onto the axis.
it("holds what joins a shape with its image on the axis, wherever that moves", async () => {
  const { composer, axis, half } = halfKeyhole();
  const sketch = mirrorSketchItems(composer.data, half, axis)?.sketch ?? EMPTY_SKETCH;
  const drag = ["p1", "p2"].map((pointId, i) => ({ pointId, target: [0, i === 0 ? -20 : 20] }) as const);
  const moved = entityMap((await sketchSolver.solve({ sketch, drag })).sketch);
  for (const joint of ["p6", "p7"]) expect(pointOf(moved, joint)?.[0]).toBeCloseTo(0, 4);
});

// The circle is centred on the axis, so nothing is left to copy until another circle beside it is
// listed too.
it("doesn't double what is its own mirror image", () => {
  const { composer, axis, center } = halfKeyhole();
  const circle = composer.addCircle(center, 2);
  expect(mirrorSketchItems(composer.data, [circle, axis], axis)).toBeUndefined();
  const beside = composer.addCircle(composer.addPoint([9, 9]), 1);
  const edit = mirrorSketchItems(composer.data, [circle, beside], axis);
  expect(kindsAdded(composer.data, edit?.sketch)).toEqual(["point", "circle"]);
});

// Reflected in x = 5, the anchor at x = 15 lands at 2 · 5 - 15 = -5.
it("mirrors of a text only the point where it stands", () => {
  const { composer, axis } = halfKeyhole();
  const anchor = composer.addPoint([15, 3]);
  composer.add({ id: "t1", kind: "text", anchor, text: "a", font: "inter", outline: "", height: 5, angle: 0 });
  const edit = mirrorSketchItems(composer.data, ["t1"], axis);
  expect(edit?.sketch.entities.at(-1)).toMatchObject({ kind: "point", x: -5, y: 3 });
  expect(edit?.sketch.entities).toHaveLength(composer.data.entities.length + 1);
});

// An arc, a line of no length and an unknown id are all refused as axes.
it("needs a line to mirror about, and something to mirror", () => {
  const { composer, axis, half, center } = halfKeyhole();
  const dot = composer.addLine(center, composer.addPoint([5, 0]));
  for (const about of [half[0] ?? "", dot, "l99"]) {
    expect(mirrorSketchItems(composer.data, half, about)).toBeUndefined();
  }
  expect(mirrorSketchItems(composer.data, [axis, "l99"], axis)).toBeUndefined();
});
