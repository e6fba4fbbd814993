/*
 * Turns a sketch or a face of a body into drawing entities, and mirrors them when their plane is
 * looked at from its other side. Both branches convert first and mirror the finished entities as a
 * whole.
 */
import type { DrawingEntity } from "#foundation/formats/drawings/drawing-entity.ts";
import { faceOutlineToDrawingEntities } from "#foundation/formats/drawings/from-face.ts";
import { sketchToDrawingEntities } from "#foundation/formats/drawings/from-sketch.ts";
import { mirrorDrawingEntities } from "#foundation/formats/drawings/mirror-entities.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { isFaceSeenMirrored, isSeenMirrored } from "#foundation/model/references/viewing-side.ts";
import { sketchAsShown } from "#foundation/sketch-solver/sketch-as-shown.ts";

import type { DrawingSource } from "./drawing-source.ts";
import type { DrawingExportSettings } from "./export-store.ts";

/** Lettering on the back, left or bottom of a body would come out mirrored in the coordinates of its plane. */
export function drawingAsSeen(
  source: DrawingSource,
  evaluation: EvaluationResult,
  settings: Pick<DrawingExportSettings, "includeConstruction">,
): readonly DrawingEntity[] {
  if (source.kind === "sketch") {
    const { sketch } = source;
    // The side can only be judged with the evaluated frame; a sketch without one is drawn
    // unmirrored.
    const frame = findSketch(evaluation, sketch.id)?.frame;
    const entities = sketchToDrawingEntities(sketchAsShown(sketch, evaluation), settings);
    return frame && isSeenMirrored({ plane: sketch.plane, frame }) ? mirrorDrawingEntities(entities) : entities;
  }
  // `faceIndex` must count in the faces of this very body. The settings play no part here, as
  // construction geometry is a matter of sketches.
  const { body, faceIndex } = source;
  const entities = faceOutlineToDrawingEntities(body, faceIndex);
  return isFaceSeenMirrored(body.faces[faceIndex]?.normal) ? mirrorDrawingEntities(entities) : entities;
}
