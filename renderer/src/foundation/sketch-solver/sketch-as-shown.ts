import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { Sketch, SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { followSources } from "./follow-sources.ts";

/** The step holds projected edges where they were when it was last edited; they may have moved since. */
export const sketchAsShown = (sketch: SketchFeature, evaluation: Pick<EvaluationResult, "sketches">): Sketch =>
  followSources(sketch, findSketch(evaluation, sketch.id)?.projectedEntities ?? []).sketch;
