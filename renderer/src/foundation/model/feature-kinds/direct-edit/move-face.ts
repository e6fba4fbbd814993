import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import type { TakesParts } from "../../references/part-seat.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkTakenParts } from "./taken-parts.ts";

/** The largest turn of a face, in degrees. */
export const FACE_TURN_LIMIT = 80;

export interface FaceRotation {
  /** Moves with the face. */
  readonly point: Vec3;
  readonly axis: Vec3;
  /** In degrees, anticlockwise when the axis points at the viewer. */
  readonly angle: number;
}

/** Moves a face, and then turns it; the rest of the body follows. */
export interface MoveFaceFeature extends FeatureRecord, TakesParts {
  readonly kind: "moveFace";
  readonly face: FaceRef;
  readonly vector: Vec3;
  readonly rotation?: FaceRotation;
  /** The holes in the top of a boss or the floor of a recess go along. Older steps leave them where they are. */
  readonly withHoles?: boolean;
  /** As in Offset Face, where the face moves along its normal. */
  readonly withFacets?: boolean;
}

export const moveFaceKind: FeatureKindDefinition<MoveFaceFeature> = {
  kind: "moveFace",
  module: "direct-edit",
  label: "Move Face",
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkTakenParts(check);
    check.face("face");
    check.vec3("vector");
    check.optionalBool("withHoles");
    check.optionalBool("withFacets");
    if (!check.has("rotation")) return;
    const rotation = check.object("rotation");
    rotation.vec3("point");
    rotation.vec3("axis");
    rotation.num("angle");
  },
};
