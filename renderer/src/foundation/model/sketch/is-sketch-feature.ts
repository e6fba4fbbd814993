import type { FeatureRecord } from "../document/project-document.ts";

import type { SketchFeature } from "./sketch.ts";

/** The fields were checked when the step was read or built. */
export const isSketchFeature = (feature: FeatureRecord): feature is SketchFeature => feature.kind === "sketch";
