import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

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
