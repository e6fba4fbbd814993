import { transformPoint4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** Where a place of the model at rest is seen while its body is posed or exploded. */
export function shownPlace(point: Vec3, matrix: ArrayLike<number> | null | undefined): Vec3 {
  if (!matrix) return point;
  const { x, y, z } = transformPoint4(matrix, point);
  return [x, y, z];
}
