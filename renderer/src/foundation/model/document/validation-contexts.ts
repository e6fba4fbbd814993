/*
 * Builds the two sets of helpers that validators receive, one for feature kinds and a wider one
 * for document fields. Both refuse through refuseAt, so every refusal has the same wording and
 * error class.
 */
import { isBoolean, isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";

import { validateEdgeRef, validateFaceRef } from "../references/face-and-edge-refs.ts";

import type { FieldValidationContext, ValidationContext } from "./validation-context.ts";
import { ProjectFileError } from "./validation-context.ts";

/**
 * Returning never lets a validator use the call as a value, as in a conditional expression.
 */
export function refuseAt(path: string, message: string): never {
  throw new ProjectFileError(`Invalid project file at ${path}: ${message}`);
}

export const FEATURE_CONTEXT: ValidationContext = {
  fail: refuseAt,
  faceRef: (value, path) => validateFaceRef(value, path, refuseAt),
  edgeRef: (value, path) => validateEdgeRef(value, path, refuseAt),
};

export const FIELD_CONTEXT: FieldValidationContext = {
  ...FEATURE_CONTEXT,
  isRecord,
  isString,
  isNumber: isFiniteNumber,
  isBoolean,
  isVec3,
};
