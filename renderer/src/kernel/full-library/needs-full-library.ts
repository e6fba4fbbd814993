import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

/** Steps that are sure to call the complete library: it loads while those before them are rebuilt. */
export const needsFullLibrary = (feature: FeatureRecord): boolean =>
  !feature.suppressed &&
  (feature.kind === "deleteFace" ||
    ("format" in feature && feature.format === "iges") ||
    (Array.isArray(feature.factors) && new Set(feature.factors).size > 1));
