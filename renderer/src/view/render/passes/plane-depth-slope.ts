import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecCross, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";

const ORIGIN_COLUMN = 3;

/** How the depth of the plane of two world axes changes across and up the screen, all in normalised device units. */
export function planeDepthSlope(viewProj: ArrayLike<number>, [across, up]: readonly [number, number]): Vec2 {
  const row = (index: number): Vec3 => {
    const entry = (column: number): number => viewProj[4 * column + index] ?? 0;
    return [entry(across), entry(up), entry(ORIGIN_COLUMN)];
  };
  // On a plane z = a x + b y + c w, which Cramer's rule solves.
  const [x, y, z, w] = [row(0), row(1), row(2), row(3)];
  const determinant = vecDot(x, vecCross(y, w));
  return determinant === 0
    ? [0, 0]
    : [vecDot(z, vecCross(y, w)) / determinant, vecDot(x, vecCross(z, w)) / determinant];
}
