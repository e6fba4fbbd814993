/*
 * Checks shifts and turns of a profile from the key to the finished sketch, including the exact
 * words of refusals. Most cases start from one rectangle, add a single relation through a composer
 * and then look at where points land, what dimensions read and which constraints remain. Ids are
 * handed out in order, so the expected names depend on the order in which a case adds its
 * geometry.
 */
import { describe, expect, it } from "vitest";

import { addCircle, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { addComposerDimension, SketchComposer } from "../composer.ts";
import { sketchIndex } from "../sketch-index.ts";

import type { MovedSketch } from "./apply-motion.ts";
import { checkSketchTurn } from "./check-sketch-turn.ts";
import { moveSketchGeometry } from "./move-sketch-geometry.ts";
import { profileSamplePoint } from "./profile-sample-point.ts";

const QUARTER = Math.PI / 2;
/**
 * The key of a profile is made of the ids of the curves around it, so it holds only while the
 * rectangle keeps these four lines.
 */
const KEY = "l1+l2+l3+l4";

/** A rectangle from (10, 0) to (50, 20), key `KEY`: points p1 to p4, lines l1 (bottom) to l4 (left). */
const rectangle = addRectangle(EMPTY_SKETCH, [10, 0], [50, 20], { size: true }).sketch;

/**
 * Works through a composer on the given sketch and answers its data; the rectangle already has two
 * size dimensions, so the next one added is d3.
 */
function edited(change: (composer: SketchComposer) => void, sketch = rectangle): Sketch {
  const composer = new SketchComposer(sketch);
  change(composer);
  return composer.data;
}

/**
 * Throws the reason of a refusal, so that a case which expects success fails with the words that
 * explain it.
 */
function sketchOf(answer: MovedSketch): Sketch {
  if (!answer.ok) throw new Error(answer.reason);
  return answer.sketch;
}

const at = (sketch: Sketch, id: string) => {
  const point = sketchIndex(sketch).entities.get(id);
  return point?.kind === "point" ? [point.x, point.y] : undefined;
};

describe("moving a profile", () => {
  it("takes its curves and its hole along, and leaves the rest", () => {
    // The centre of the hole becomes p5, and that of the circle outside, added next, p6. Only p5
    // may move, from (20, 10) to (25, 9).
    const withHole = addCircle(rectangle, [20, 10], 3).sketch;
    const sketch = edited((composer) => composer.addCircle(composer.addPoint([100, 0]), 5), withHole);
    const moved = sketchOf(moveSketchGeometry(sketch, KEY, 5, -1));
    expect([at(moved, "p1"), at(moved, "p5"), at(moved, "p6")]).toEqual([
      [15, -1],
      [25, 9],
      [100, 0],
    ]);
    // Both sizes lie wholly on the moving part, so their values stay as they were.
    expect(moved.dimensions).toEqual(sketch.dimensions);
  });

  it("measures anew what reaches from it to geometry that stays", () => {
    const sketch = edited((composer) => {
      // The origin stays while p1 goes from x = 10 to 15, so this dimension has to read 15 beside
      // the sizes 40 and 20.
      addComposerDimension(composer, "horizontalDistance", [ORIGIN_POINT_ID, "p1"], 10);
    });
    expect(sketchOf(moveSketchGeometry(sketch, KEY, 5, 0)).dimensions.map(({ value }) => value)).toEqual([40, 20, 15]);
  });

  it("takes the middle point of a rectangle along", () => {
    // No curve uses this point. It comes along because it is the only ref of the symmetric
    // constraint that isn't carried yet.
    const sketch = edited((composer) => composer.constrain("symmetric", ["p1", "p3", composer.addPoint([30, 10])]));
    expect(at(sketchOf(moveSketchGeometry(sketch, KEY, 5, 5)), "p5")).toEqual([35, 15]);
  });

  it("stretches a line that hangs on it, unless that would turn a level line", () => {
    // The line runs from p2 at (50, 0) to (80, 0), and only p2 moves. A shift by -5 along it makes
    // it 35 long; a shift upwards would tilt it and break its horizontal constraint.
    const sketch = edited((composer) => {
      const line = composer.addLine("p2", composer.addPoint([80, 0]));
      composer.constrain("horizontal", [line]);
      addComposerDimension(composer, "distance", [line], 30);
    });
    const along = sketchOf(moveSketchGeometry(sketch, KEY, -5, 0));
    expect(along.dimensions.at(-1)?.value).toBe(35);
    expect(moveSketchGeometry(sketch, KEY, 0, 5)).toEqual({
      ok: false,
      reason: "A horizontal constraint ties it to geometry that stays; remove it or move the whole sketch.",
    });
  });

  it("leaves projected geometry of the whole sketch where the body has it", () => {
    // The projected line takes p5 and p6. Without a key the move starts from all that isn't
    // projected, so p6 stays at (0, 9) while p1 shifts.
    const sketch = edited((composer) => {
      const line = composer.addLine(composer.addPoint([0, 0]), composer.addPoint([0, 9]), true);
      const signature = { curve: "line", midpoint: [0, 0, 0], length: 1, direction: null } as const;
      const ref = { bodyId: "body:a", key: "e", signature };
      composer.projections.set({ id: "j1", source: { kind: "edge", ref }, entities: [line] });
    });
    const moved = sketchOf(moveSketchGeometry(sketch, undefined, 1, 1));
    expect([at(moved, "p1"), at(moved, "p6")]).toEqual([
      [11, 1],
      [0, 9],
    ]);
    // This line isn't projected itself, so it is among the geometry to move, but it would drag the
    // projected p6 along.
    const attached = edited((composer) => composer.addLine("p6", "p4"), sketch);
    expect(moveSketchGeometry(attached, undefined, 1, 1)).toEqual({
      ok: false,
      reason: "Projected geometry is part of it; unlink it first.",
    });
  });

  // Each row adds one thing that a shift by (5, 5) can't keep true. In the row that would become
  // 0, the extra point stands at (15, 5), just where p1 lands; in the one with the arc, only its
  // end p2 would move.
  it.each<[reason: string, change: (composer: SketchComposer) => void]>([
    ["A locked point or curve is part of it; unlock it first.", (composer) => composer.constrain("fixed", ["l2"])],
    [
      "A coincident constraint ties it to geometry that stays; remove it or move the whole sketch.",
      (composer) => composer.constrain("coincident", ["p1", ORIGIN_POINT_ID]),
    ],
    [
      "A point-on-curve constraint ties it to geometry that stays; remove it or move the whole sketch.",
      (composer) => {
        const line = composer.addLine(composer.addPoint([90, 0]), composer.addPoint([90, 9]));
        composer.constrain("pointOnObject", ["p1", line]);
      },
    ],
    [
      "Dimension d3 (2*w) fixes its position; edit the formula instead.",
      (composer) => {
        const id = addComposerDimension(composer, "distance", [ORIGIN_POINT_ID, "p1"], 10);
        // The shift changes the measured length from 10 to about 15.8, and a value that comes from
        // a formula can't simply be overwritten.
        composer.dimensions.revise((each) => (each.id === id ? { ...each, expression: "2*w" } : each));
      },
    ],
    [
      "Dimension d3 would become 0; remove it first.",
      (composer) => addComposerDimension(composer, "distance", [composer.addPoint([15, 5]), "p1"], 7),
    ],
    [
      "An arc that stays uses one of its points; disconnect that point or move the whole sketch.",
      (composer) => composer.addArc(composer.addPoint([50, -5]), composer.addPoint([50, -10]), "p2"),
    ],
  ])("refuses: %s", (reason, change) => {
    expect(moveSketchGeometry(edited(change), KEY, 5, 5)).toEqual({ ok: false, reason });
  });

  it("refuses what is no move", () => {
    expect(moveSketchGeometry(rectangle, KEY, NaN, 0)).toEqual({ ok: false, reason: "Invalid offset." });
    expect(moveSketchGeometry(rectangle, "l9", 1, 0)).toEqual({
      ok: false,
      reason: "That profile no longer exists.",
    });
    expect(moveSketchGeometry(EMPTY_SKETCH, undefined, 1, 0)).toEqual({ ok: false, reason: "Nothing to move." });
  });
});

describe("turning a profile", () => {
  it("swaps level and upright with a quarter turn, so that all stays true", () => {
    // The pivot is p1 itself, so the distance from the origin to it keeps its kind and its 10. The
    // one on l1 turns along as a whole and becomes vertical.
    const sketch = edited((composer) => {
      addComposerDimension(composer, "horizontalDistance", ["l1"], 40);
      addComposerDimension(composer, "horizontalDistance", [ORIGIN_POINT_ID, "p1"], 10);
    });
    const turned = sketchOf(checkSketchTurn(sketch, KEY, [10, 0], QUARTER));
    expect([at(turned, "p1"), at(turned, "p2")]).toEqual([
      [10, 0],
      [10, 40],
    ]);
    expect(turned.constraints.map(({ kind }) => kind)).toEqual(["vertical", "horizontal", "vertical", "horizontal"]);
    expect(turned.dimensions.map(({ kind, value }) => [kind, value])).toEqual([
      ["distance", 40],
      ["distance", 20],
      ["verticalDistance", 40],
      ["horizontalDistance", 10],
    ]);
    // Three more quarters complete the circle. Comparing whole sketches works because quarter
    // turns use exact zeros and ones, so no rounding creeps into the coordinates.
    const back = sketchOf(checkSketchTurn(turned, KEY, [10, 0], 3 * QUARTER));
    expect(back).toEqual(sketch);
  });

  it("turns texts", () => {
    const sketch = edited((composer) => {
      const outline = "M0 0L1 0L1 1L0 1Z";
      const anchor = composer.addPoint([0, 0]);
      composer.add({ id: "t1", kind: "text", anchor, text: "a", font: "inter", outline, height: 5, angle: 10 });
    }, EMPTY_SKETCH);
    // The key names an outline of the text, and the part before the dot leads back to t1. An
    // eighth of a turn adds 45° to its 10°.
    const turned = sketchOf(checkSketchTurn(sketch, "t1.0", [0, 0], Math.PI / 4));
    expect(sketchIndex(turned).entities.get("t1")).toMatchObject({ angle: 55 });
  });

  // The angle is in radians, so 1 is about 57° and lies between two quarter turns.
  it.each([
    ["Its horizontal constraints only survive quarter turns; turn by a multiple of 90° or remove them.", KEY, 1],
    ["That profile no longer exists.", "l9", 1],
    ["Invalid turn.", KEY, Infinity],
  ])("refuses: %s", (reason, key, angle) => {
    expect(checkSketchTurn(rectangle, key, [0, 0], angle)).toEqual({ ok: false, reason });
  });

  // A shift keeps the directions of both lines, so the constraint survives it. A turn gives no
  // such leave to a constraint that reaches outside the part, whatever the angle, here a half
  // turn.
  it("refuses to turn away from what stays, also where a shift would not matter", () => {
    const sketch = edited((composer) => {
      const line = composer.addLine(composer.addPoint([90, 0]), composer.addPoint([90, 9]));
      composer.constrain("parallel", ["l2", line]);
    });
    expect(sketchOf(moveSketchGeometry(sketch, KEY, 5, 5)).constraints).toEqual(sketch.constraints);
    expect(checkSketchTurn(sketch, KEY, [0, 0], 2 * QUARTER)).toEqual({
      ok: false,
      reason: "A parallel constraint ties it to geometry that stays; remove it or turn the whole sketch.",
    });
  });
});

// The corners average to (30, 10). An unknown key and a sketch without points both give undefined
// instead of a made-up place.
it("takes hold of a profile inside it, and of a whole sketch in the middle of its points", () => {
  expect(profileSamplePoint(rectangle)).toEqual([30, 10]);
  expect(profileSamplePoint(rectangle, KEY)?.[0]).toBe(30);
  expect(profileSamplePoint(rectangle, "l9")).toBeUndefined();
  expect(profileSamplePoint(EMPTY_SKETCH)).toBeUndefined();
});
