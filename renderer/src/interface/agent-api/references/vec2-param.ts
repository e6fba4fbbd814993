/*
 * Reads a parameter as a pair of finite numbers and refuses all else, such as a third number or a
 * value that is no array.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";

import { ApiError } from "../errors/api-error.ts";

/** A place or a direction in a plane. */
export function readVec2Param(value: unknown, name: string): Vec2 {
  const [x, y, ...others]: readonly unknown[] = Array.isArray(value) ? value : [];
  if (isFiniteNumber(x) && isFiniteNumber(y) && others.length === 0) return [x, y];
  throw new ApiError("invalidParams", `${name}: expected [u, v]`);
}
