/*
 * Settles how small a shift or turn may be to count as none, and checks move vectors that arrive
 * as unknown values.
 */
import { vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";
import { UNIT_MATRIX, type RigidTransform } from "#foundation/geometry/placement.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

/** In millimetres; anything shorter is no move. */
export const SHORTEST_MOVE = 1e-6;

export const isMove = (distance: number): boolean => Math.abs(distance) >= SHORTEST_MOVE;

export function readMoveVector(value: unknown): Vec3 {
  if (!isVec3(value)) throw new FeatureError("The move must be a vector of three numbers");
  return value;
}

/**
 * Both parts must be negligible: an entry off by 1e-9 shifts a point 1000 mm away by only 1e-6.
 */
export const isIdentityPlacement = ({ m, t }: RigidTransform): boolean =>
  !isMove(vecLength(t)) && m.every((entry, index) => Math.abs(entry - (UNIT_MATRIX[index] ?? 0)) <= 1e-9);
