/*
 * Defines the step that deletes faces and checks that it stores usable face references.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

/** Takes faces off one body, which heals over them. */
export interface DeleteFaceFeature extends FeatureRecord {
  readonly kind: "deleteFace";
  readonly faces: readonly FaceRef[];
}

export const deleteFaceKind: FeatureKindDefinition<DeleteFaceFeature> = {
  kind: "deleteFace",
  module: "direct-edit",
  label: "Delete Face",
  validate(feature, path, context) {
    // The list must hold at least one face, and a problem is reported below the path of the step,
    // as in "features[0].faces".
    fieldChecks(feature, path, context).faceList("faces");
  },
};
