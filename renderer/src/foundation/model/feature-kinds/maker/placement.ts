import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { PartSeat } from "../../references/part-seat.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { BODY_OPERATIONS, type BodyOperation } from "../body-operation.ts";
import { fieldChecks, objectChecks, type FieldChecks } from "../field-checks.ts";

/** Where a generated part stands. */
export interface GeneratorPlacement {
  readonly plane: PlaneRef;
  /** The part's origin is this point, dropped onto the plane. */
  readonly center: Vec3;
  /** In degrees about the plane's normal. */
  readonly rotation: number;
  /** Builds to the other side of the plane. */
  readonly flip?: boolean;
  readonly seat?: PartSeat;
}

/** A step that makes one solid, as a body of its own or to be combined with another. */
export interface GeneratorFeature extends FeatureRecord, GeneratorPlacement {
  readonly operation: BodyOperation;
  readonly targetBodyId?: string;
}

/** Checks where the part stands, and answers with the checks for the kind's own fields. */
export function checkPlacement(feature: FeatureRecord, path: string, context: ValidationContext): FieldChecks {
  const check = fieldChecks(feature, path, context);
  check.value("plane", validatePlaneRef);
  check.vec3("center");
  check.num("rotation");
  check.optionalBool("flip");
  check.optionalValue("seat", checkSeat);
  return check;
}

function checkSeat(value: unknown, path: string, context: ValidationContext): void {
  const check = objectChecks(value, path, context);
  check.face("face");
  check.vec3("center");
  if (check.has("onBody")) check.vec3("onBody");
  if (check.has("former")) check.face("former");
  check.optionalBool("isLeft");
}

/** Likewise, with the operation. */
export function checkGenerator(feature: FeatureRecord, path: string, context: ValidationContext): FieldChecks {
  const check = checkPlacement(feature, path, context);
  check.oneOf("operation", BODY_OPERATIONS);
  check.optionalStr("targetBodyId");
  return check;
}
