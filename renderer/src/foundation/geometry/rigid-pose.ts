/*
 * Tests 4 × 4 matrices in column-major order, within small tolerances, for being a pure motion or
 * no motion at all.
 */
import { vecCross, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";

const TOLERANCE = 1e-6;

/** Whether a column-major matrix only turns and shifts: no scale, shear or mirror. */
export function isRigidPose(matrix: readonly number[]): boolean {
  if (matrix.length !== 16 || !matrix.every(Number.isFinite)) return false;
  const column = (at: number): Vec3 => [matrix[at] ?? 0, matrix[at + 1] ?? 0, matrix[at + 2] ?? 0];
  const [x, y, z] = [column(0), column(4), column(8)];
  const zeros = [matrix[3] ?? 0, matrix[7] ?? 0, matrix[11] ?? 0, vecDot(x, y), vecDot(y, z), vecDot(z, x)];
  const ones = [matrix[15] ?? 0, vecDot(x, x), vecDot(y, y), vecDot(z, z)];
  // Columns of length 1 at right angles could still mirror; then the triple product is −1 instead
  // of 1.
  return (
    zeros.every((value) => Math.abs(value) <= TOLERANCE) &&
    ones.every((value) => Math.abs(value - 1) <= TOLERANCE) &&
    Math.abs(vecDot(vecCross(x, y), z) - 1) <= 10 * TOLERANCE
  );
}

/**
 * Every fifth entry, 0, 5, 10 and 15, lies on the diagonal.
 */
export const isIdentityPose = (matrix: readonly number[]): boolean =>
  matrix.every((value, at) => Math.abs(value - (at % 5 === 0 ? 1 : 0)) <= 1e-12);
