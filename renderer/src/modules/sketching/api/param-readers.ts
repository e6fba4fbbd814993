/*
 * Turns untyped request parameters into typed values and throws an invalidParams error naming the
 * parameter when one doesn't fit.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { readVec2Param } from "#interface/agent-api/references/vec2-param.ts";

// The schema of the method has seen the parameters already: these give them their types, and check what it leaves open.

const expected = (name: string, what: string, hint?: string): ApiError =>
  new ApiError("invalidParams", `${name}: expected ${what}`, hint === undefined ? {} : { hint });

/**
 * Anything but an array reads as no points, without an error, so a caller that needs some has to
 * count them. The second point is named `points[1]`.
 */
export const readPointsParam = (value: unknown): readonly Vec2[] =>
  (Array.isArray(value) ? value : []).map((point: unknown, i) => readVec2Param(point, `points[${i}]`));

export function readPositiveParam(value: unknown, name: string, hint?: string): number {
  if (isFiniteNumber(value) && value > 0) return value;
  throw expected(name, "a number above 0", hint);
}

export function readIdListParam(value: unknown, name: string): readonly string[] {
  // The length is tested separately because `every` is true for an empty array.
  if (Array.isArray(value) && value.length > 0 && value.every(isString)) return value;
  throw expected(name, "a non-empty array of ids");
}

export function readChoiceParam<Choice extends string>(
  value: unknown,
  name: string,
  choices: readonly Choice[],
): Choice {
  // Returning the matching entry of the list, not the value itself, gives the type Choice without
  // a cast.
  const choice = choices.find((candidate) => candidate === value);
  if (choice === undefined) throw expected(name, `one of ${choices.join(", ")}`);
  return choice;
}
