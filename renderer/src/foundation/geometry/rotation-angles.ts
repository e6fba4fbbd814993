import { toDegrees } from "#foundation/basics/math/angles.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
/** The turns of a move step that does what the matrix does: about X, then Y, then Z, in degrees. */
export interface StepAngles {
  readonly rx: number;
  readonly ry: number;
  readonly rz: number;
}

/** The matrix is stored column by column and has no scale. */
export function rotationAnglesOf(matrix: ArrayLike<number>): StepAngles {
  const at = (row: number, column: number): number => matrix[column * 4 + row] ?? 0;
  // The arc sine would lose half of the digits near a right angle, and miss the pole.
  const cosine = Math.hypot(at(0, 0), at(1, 0));
  const ry = Math.atan2(-at(2, 0), cosine);
  // Looking along the first axis the other two turns are one, which goes to the last.
  if (cosine <= 1e-9) return { rx: 0, ry: toDegrees(ry), rz: toDegrees(Math.atan2(-at(0, 1), at(1, 1))) };
  return {
    rx: toDegrees(Math.atan2(at(2, 1), at(2, 2))),
    ry: toDegrees(ry),
    rz: toDegrees(Math.atan2(at(1, 0), at(0, 0))),
  };
}

/** Rounded as a step stores it, without the noise of computing. */
export const roundStepValue = (value: number, digits = 9): number => roundTo(value, digits);
