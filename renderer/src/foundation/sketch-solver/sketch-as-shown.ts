import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { Sketch, SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { followSources } from "./follow-sources.ts";

type Model = Pick<EvaluationResult, "sketches" | "editedSketches">;

/** Later steps may have turned parts of a sketch, and projected edges may have moved since its step was last edited. */
export const sketchAsShown = (sketch: SketchFeature, evaluation: Model): Sketch =>
  followSources(evaluation.editedSketches?.[sketch.id] ?? sketch, findSketch(evaluation, sketch.id)).sketch;
