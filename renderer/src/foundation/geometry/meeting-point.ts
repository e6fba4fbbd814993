import { vecAdd, vecCross, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** The points that lie the offset along the normal. */
interface Plane {
  readonly normal: Vec3;
  readonly offset: number;
}

/** Where three planes meet; null when they meet in no single point. */
export function meetingPoint(a: Plane, b: Plane, c: Plane): Vec3 | null {
  const determinant = vecDot(a.normal, vecCross(b.normal, c.normal));
  if (Math.abs(determinant) < 1e-9) return null;
  const sum = vecAdd(
    vecScale(vecCross(b.normal, c.normal), a.offset),
    vecAdd(vecScale(vecCross(c.normal, a.normal), b.offset), vecScale(vecCross(a.normal, b.normal), c.offset)),
  );
  return vecScale(sum, 1 / determinant);
}
