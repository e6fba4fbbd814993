/*
 * Checks that faces and sketches are exported as seen from outside the body. Each row builds a
 * plate with an off-centre hole, draws one of its faces, then puts a sketch on that face and draws
 * the sketch.
 */
import { expect, it } from "vitest";

import type { DrawingEntity } from "#foundation/formats/drawings/drawing-entity.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, faceRef, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { drawingAsSeen } from "./drawing-as-seen.ts";

const SETTINGS = { includeConstruction: true };
/**
 * Only the x of circle centres is kept, which is enough to tell a mirrored drawing from a plain
 * one.
 */
const centres = (entities: readonly DrawingEntity[]) =>
  rounded(entities.flatMap((entity) => (entity.kind === "circle" ? [entity.center[0]] : [])));

// The bottom values fit a mirror within the drawing's own width. The plate spans 0 to 30, so 5
// becomes 25; the marks span 3 to 21, so 5 becomes 19 and 20 becomes 4.
it.each([
  ["top", 1, [5], [5, 20]],
  ["bottom", -1, [25], [19, 4]],
] as const)("draws the %s of a plate as it is seen from outside", async (_side, up, hole, marks) => {
  const plate = await showModel(
    sketchStep("outline", rectangle([0, 0], 30, 20), onXY()),
    extrudeStep("plate", "outline", { distance: 2 }),
    sketchStep("round", circles([5, 10, 2]), onXY()),
    extrudeStep("hole", "round", { operation: "cut", targetBodyId: "body:plate" }),
  );
  const body = plate.body("plate");
  const faceIndex = body.faces.findIndex(({ normal }) => normal?.[2] === up);
  const face = { kind: "face", name: "", body, faceIndex } as const;
  expect(centres(drawingAsSeen(face, plate.result, SETTINGS))).toEqual(hole);

  const plane = { kind: "face", face: faceRef(plate.result, body.id, body.faces[faceIndex]?.key ?? "") } as const;
  const { steps, result } = await plate.with(sketchStep("marks", circles([5, 10, 2], [20, 10, 1]), plane));
  // The plate already has two sketches; the marks were added last.
  const [sketch] = steps.filter(isSketchFeature).slice(-1);
  if (!sketch) throw new Error("No sketch");
  expect(centres(drawingAsSeen({ kind: "sketch", name: "", sketch }, result, SETTINGS))).toEqual(marks);
});
