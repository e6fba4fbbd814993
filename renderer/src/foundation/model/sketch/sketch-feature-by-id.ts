import type { FeatureRecord } from "../document/project-document.ts";

import { isSketchFeature } from "./is-sketch-feature.ts";
import type { SketchFeature } from "./sketch.ts";

/** Null when the step is missing or of another kind. */
export function sketchFeatureById(features: readonly FeatureRecord[], id: string): SketchFeature | null {
  const feature = features.find((candidate) => candidate.id === id);
  return feature && isSketchFeature(feature) ? feature : null;
}
