/*
 * Validates a sketch step in two stages: the plane reference reports through the context itself,
 * while the geometry check returns its first problem.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { validatePlaneRef } from "../../references/plane-refs.ts";
import type { SketchFeature } from "../../sketch/sketch.ts";
import { validateSketch } from "../../sketch/validate-sketch.ts";

export const sketchKind: FeatureKindDefinition<SketchFeature> = {
  kind: "sketch",
  module: "sketch-solver",
  label: "Sketch",
  validate(feature, path, context) {
    validatePlaneRef(feature.plane, `${path}.plane`, context);
    const problem = validateSketch(feature);
    // The problem's path is relative to the sketch, so the step's path is put before it.
    if (problem) context.fail(`${path}.${problem.path}`, problem.message);
  },
};
