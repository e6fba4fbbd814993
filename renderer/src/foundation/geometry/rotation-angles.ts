/** The turns of a move step that does what the matrix does: about X, then Y, then Z, in degrees. */
export interface StepAngles {
  readonly rx: number;
  readonly ry: number;
  readonly rz: number;
}

const degrees = (radians: number): number => (radians * 180) / Math.PI;

/** The matrix is stored column by column and has no scale. */
export function rotationAnglesOf(matrix: ArrayLike<number>): StepAngles {
  const at = (row: number, column: number): number => matrix[column * 4 + row] ?? 0;
  // The arc sine would lose half of the digits near a right angle, and miss the pole.
  const cosine = Math.hypot(at(0, 0), at(1, 0));
  const ry = Math.atan2(-at(2, 0), cosine);
  // Looking along the first axis the other two turns are one, which goes to the last.
  if (cosine <= 1e-9) return { rx: 0, ry: degrees(ry), rz: degrees(Math.atan2(-at(0, 1), at(1, 1))) };
  return {
    rx: degrees(Math.atan2(at(2, 1), at(2, 2))),
    ry: degrees(ry),
    rz: degrees(Math.atan2(at(1, 0), at(0, 0))),
  };
}

/** Rounded as a step stores it, without the noise of computing; zero has no sign. */
export function roundStepValue(value: number, digits = 9): number {
  const scale = 10 ** digits;
  return Math.round(value * scale) / scale + 0;
}
