import { anyPerpendicular, vecCross, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** Two unit vectors that make a right-handed frame with the given one. */
export function flatFrame(normal: Vec3): readonly [u: Vec3, v: Vec3] {
  const u = anyPerpendicular(normal);
  return [u, vecCross(normal, u)];
}
