/*
 * Turns the directions that queries name into unit vectors, and tests vectors against them within
 * an angle. `parseDirection` runs first; its result feeds `isAlong` and `isAcross`, which compare
 * dot products with a cosine or sine, so the vectors tested must have unit length as well.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecDot, vecLength, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { axisVector } from "#foundation/model/references/axis-refs.ts";

import { ApiError } from "../errors/api-error.ts";

import type { DirectionValue } from "./query-spec.ts";

export interface Direction {
  readonly dir: Vec3;
  /** The opposite direction is another one. */
  readonly signed: boolean;
}

export function parseDirection(value: DirectionValue, label: string): Direction {
  if (!isString(value)) {
    // Too short a vector has no direction to normalise; it falls through to the same refusal as a
    // string that does not match.
    if (vecLength(value) >= 1e-12) return { dir: vecNormalize(value), signed: true };
  } else {
    const [, sign = "", letter = ""] = /^([+-]?)([XYZ])$/iu.exec(value) ?? [];
    const axis = letter.toUpperCase();
    if (axis === "X" || axis === "Y" || axis === "Z") {
      return { dir: vecScale(axisVector(axis), sign === "-" ? -1 : 1), signed: sign !== "" };
    }
  }
  throw new ApiError("invalidParams", `${label}: expected "+Z", "-X", "Y" or a vector [x, y, z]`);
}

/** A tolerance of 0 would refuse what only rounding keeps from the direction. */
const radians = (toleranceDeg: number): number => toRadians(Math.max(toleranceDeg, 1e-4));

/** Whether a vector points along the direction. */
export function isAlong(vector: Vec3, { dir, signed }: Direction, toleranceDeg: number): boolean {
  const cosine = vecDot(vector, dir);
  // At 45 degrees, [0, 1, 1] against +Z gives a cosine of 0.7071, right at the limit; the 1e-9
  // keeps rounding from refusing it.
  return (signed ? cosine : Math.abs(cosine)) >= Math.cos(radians(toleranceDeg)) - 1e-9;
}

export const isAcross = (vector: Vec3, { dir }: Direction, toleranceDeg: number): boolean =>
  Math.abs(vecDot(vector, dir)) <= Math.sin(radians(toleranceDeg)) + 1e-9;
