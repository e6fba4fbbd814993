import { sampleCurve } from "#foundation/curves/curve-measures.ts";
import type { Vec2 } from "#foundation/math/vec2.ts";
import type { Sketch } from "#foundation/sketch/sketch.ts";
import type { SketchEdit } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";

/** What an edit would draw: its new curves as polylines, texts contour by contour. */
export function curvesAddedBy(sketch: Sketch, edit: SketchEdit | undefined): readonly (readonly Vec2[])[] {
  if (!edit) return [];
  const { entities } = sketchIndex(sketch);
  return sketchIndex(edit.sketch)
    .curves()
    .filter(({ entityId }) => !entities.has(entityId))
    .map(({ curve }) => sampleCurve(curve));
}
