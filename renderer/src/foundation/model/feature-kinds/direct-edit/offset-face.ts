import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import type { TakesParts } from "../../references/part-seat.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkTakenParts } from "./taken-parts.ts";

export const OFFSET_FACE_MODES = ["offset", "radius", "diameter", "total"] as const;

/** Moves faces of one body along their normals. */
export interface OffsetFaceFeature extends FeatureRecord, TakesParts {
  readonly kind: "offsetFace";
  readonly faces: readonly FaceRef[];
  /** A positive offset adds material. In the other modes the size to reach, which holds when earlier steps change. */
  readonly distance: number;
  readonly mode?: (typeof OFFSET_FACE_MODES)[number];
  /** The parallel face from which a total is measured. */
  readonly opposite?: FaceRef;
  /** The facets that round the edges of a flat face go along. Older steps leave them where they are. */
  readonly withFacets?: boolean;
}

export const offsetFaceKind: FeatureKindDefinition<OffsetFaceFeature> = {
  kind: "offsetFace",
  module: "direct-edit",
  label: "Offset Face",
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkTakenParts(check);
    check.faceList("faces");
    check.num("distance");
    check.optionalOneOf("mode", OFFSET_FACE_MODES, `expected one of ${OFFSET_FACE_MODES.join(", ")}`);
    if (check.has("opposite")) check.face("opposite");
    check.optionalBool("withFacets");
  },
};
