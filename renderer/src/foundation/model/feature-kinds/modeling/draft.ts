import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks } from "../field-checks.ts";

/** In degrees, to either side. */
export const MAX_DRAFT_ANGLE = 45;

/** Tilts faces about the lines in which they meet the neutral plane. */
export interface DraftFeature extends FeatureRecord {
  readonly kind: "draft";
  readonly faces: readonly FaceRef[];
  /** The pull goes along its normal; from a face, into the body. */
  readonly neutral: PlaneRef;
  /** In degrees; a positive one takes material away on the side of the pull. */
  readonly angle: number;
  readonly angleExpression?: string;
  /** Reverses the pull. */
  readonly flip: boolean;
}

export const draftKind: FeatureKindDefinition<DraftFeature> = {
  kind: "draft",
  module: "modeling",
  label: "Draft",
  expressionFields: ["angle"],
  signedExpressionFields: ["angle"],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.faceList("faces");
    check.value("neutral", validatePlaneRef);
    check.num("angle");
    check.optionalStr("angleExpression");
    check.bool("flip");
  },
};
