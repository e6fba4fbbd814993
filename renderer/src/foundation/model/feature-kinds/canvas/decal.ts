import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkLook, checkPicture, isUv, type PlacedPicture } from "./placed-picture.ts";

/** Flat along the face's normal, or rolled around the axis of a round face. */
export const DECAL_PROJECTIONS = ["planar", "cylindrical"] as const;
export type DecalProjection = (typeof DECAL_PROJECTIONS)[number];

/** A picture on a face: for looks only, and never exported. */
export interface DecalFeature extends PlacedPicture {
  readonly kind: "decal";
  readonly face: FaceRef;
  /** From the middle of the face, before the turn; on a round face around the axis and along it. */
  readonly offset: Vec2;
  readonly projection: DecalProjection;
  /** Also covers the body's other faces. */
  readonly wrap: boolean;
}

export const isDecal = (step: FeatureRecord): step is DecalFeature => step.kind === "decal";

export const decalKind: FeatureKindDefinition<DecalFeature> = {
  kind: "decal",
  module: "canvas",
  label: "Decal",
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkPicture(check);
    check.face("face");
    checkLook(check);
    check.that("offset", isUv, "expected [u, v]");
    check.oneOf("projection", DECAL_PROJECTIONS, 'expected "planar" or "cylindrical"');
    check.bool("wrap");
  },
};
