/*
 * Defines how a plane is referred to, as a principal plane with an offset, a face of a body or a
 * construction plane, and checks unknown values against these forms. The check branches on `kind`
 * and reports a mismatch to the context together with the path of the field. A value that passes
 * is handed back itself, now typed.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";
import { isPlaneFrame } from "./plane-frame.ts";
import type { PlaneFrame, PrincipalPlane } from "./plane-frame.ts";

/**
 * `kind` decides which other fields exist. A principal plane is complete in itself, while the
 * other two name something that may change and carry a remembered state of it.
 */
export type PlaneRef =
  | { readonly kind: "plane"; readonly plane: PrincipalPlane; readonly offset: number }
  | { readonly kind: "face"; readonly face: FaceRef }
  | {
      readonly kind: "construction";
      readonly featureId: string;
      /** The plane when it was referred to; the datum of the latest evaluation is preferred. */
      readonly frame: PlaneFrame;
      /** Where and how large it was drawn then. */
      readonly shown?: { readonly center: Vec3; readonly size: number };
    };

export const isPrincipalPlane = (value: unknown): value is PrincipalPlane =>
  value === "XY" || value === "XZ" || value === "YZ";

/**
 * Returns the very object it was given, so fields that the check doesn't know are kept.
 */
export function validatePlaneRef(value: unknown, path: string, context: ValidationContext): PlaneRef {
  checkPlaneRef(value, path, context);
  return value;
}

/**
 * The narrowing relies on `context.fail` never returning: `value.kind` is read right after the
 * first check, without an else.
 */
function checkPlaneRef(value: unknown, path: string, context: ValidationContext): asserts value is PlaneRef {
  if (!isRecord(value)) context.fail(path, "expected an object");
  switch (value.kind) {
    case "plane":
      if (!isPrincipalPlane(value.plane)) context.fail(`${path}.plane`, "expected XY, XZ or YZ");
      if (!isFiniteNumber(value.offset)) context.fail(`${path}.offset`, "expected a number");
      return;
    case "face":
      // The context checks the face itself and extends the path, as in "plane.face.key".
      context.faceRef(value.face, `${path}.face`);
      return;
    case "construction": {
      if (!isString(value.featureId)) context.fail(`${path}.featureId`, "expected a string");
      if (!isPlaneFrame(value.frame)) context.fail(`${path}.frame`, "expected {origin, u, v, normal}");
      const { shown } = value;
      // Only undefined counts as absent; null is refused.
      if (shown !== undefined && !(isRecord(shown) && isVec3(shown.center) && isFiniteNumber(shown.size))) {
        context.fail(`${path}.shown`, "expected {center, size}");
      }
      return;
    }
    // A missing `kind` ends up here too.
    default:
      context.fail(`${path}.kind`, 'expected "plane", "face" or "construction"');
  }
}
