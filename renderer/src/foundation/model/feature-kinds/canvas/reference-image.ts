/*
 * Defines the step that lays a picture on a plane, and finds that plane again by the step's id.
 * Validation joins the shared picture checks with those for the plane and the center, which
 * together place the picture.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkLook, checkPicture, isUv, type PlacedPicture } from "./placed-picture.ts";

/** A picture on a plane, to trace over. */
export interface ReferenceImageFeature extends PlacedPicture {
  readonly kind: "referenceImage";
  readonly plane: PlaneRef;
  /** In the plane's own coordinates. */
  readonly center: Vec2;
}

export const isReferenceImage = (step: FeatureRecord): step is ReferenceImageFeature => step.kind === "referenceImage";

/** The plane that a reference image was put on; nothing for any other step. */
export function imagePlaneOf(features: readonly FeatureRecord[], featureId: string): PlaneRef | undefined {
  // An unknown id and the id of a step of another kind both end in undefined, so callers can't
  // tell the two apart.
  const step = features.find(({ id }) => id === featureId);
  return step && isReferenceImage(step) ? step.plane : undefined;
}

export const referenceImageKind: FeatureKindDefinition<ReferenceImageFeature> = {
  kind: "referenceImage",
  module: "canvas",
  label: "Image",
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkPicture(check);
    // A plane reference has several forms, so its own validator takes over with the path and
    // context of this check.
    check.value("plane", validatePlaneRef);
    check.that("center", isUv, "expected [u, v]");
    checkLook(check);
  },
};
