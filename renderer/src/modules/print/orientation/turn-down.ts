import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecAngle, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCentre } from "#foundation/geometry/box3.ts";
import {
  axisAngleMatrix,
  columnMatrixOf,
  composePlacements,
  rotationSteps,
  UNIT_MATRIX,
  type Matrix3,
  type TurnAndShift,
} from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";

export interface PlacedMesh {
  readonly mesh: { readonly positions: Float32Array };
  readonly min: Vec3;
  readonly max: Vec3;
}

/** The shortest turn; a half turn goes about X. */
function rotationDownToMinusZ(down: Vec3): Matrix3 {
  const [x, y, z] = vecNormalize(down);
  if (-z > 1 - 1e-12) return UNIT_MATRIX;
  if (z > 1 - 1e-12) return [1, 0, 0, 0, -1, 0, 0, 0, -1];
  return axisAngleMatrix([-y, x, 0], vecAngle([x, y, z], [0, 0, -1]));
}

/** Turns a body about the centre of its box until the direction points at the plate, and drops it onto the plate. */
export function placeFaceDown({ mesh: { positions }, min, max }: PlacedMesh, down: Vec3): TurnAndShift {
  const { rx, ry, rz } = rotationAnglesOf(columnMatrixOf({ m: rotationDownToMinusZ(down), t: [0, 0, 0] }));
  const angles = { rx: roundStepValue(rx), ry: roundStepValue(ry), rz: roundStepValue(rz) };
  const turn = { ...angles, pivot: boxCentre([min, max]), dx: 0, dy: 0, dz: 0 };
  // From the rounded angles, so that the drop fits the step that is stored.
  const { m, t } = composePlacements(rotationSteps(turn));
  let lowest = Infinity;
  for (let at = 0; at < positions.length; at += 3) {
    const height = m[6] * (positions[at] ?? 0) + m[7] * (positions[at + 1] ?? 0) + m[8] * (positions[at + 2] ?? 0);
    lowest = Math.min(lowest, height + t[2]);
  }
  // The vertices have 32 bits: without rounding, a body that stands 10.2 mm high would drop by 10.199999809 mm.
  return { ...turn, dz: Number.isFinite(lowest) ? 0 - roundTo(lowest, 5) : 0 };
}

/** The drop comes from vertices of 32 bits, which leave a body a little above or below the plate. */
export const isIdentityTransformValues = ({ rx, ry, rz, dx, dy, dz }: TurnAndShift): boolean =>
  [rx, ry, rz].every((angle) => Math.abs(angle) < 1e-9) && [dx, dy, dz].every((offset) => Math.abs(offset) < 1e-4);
