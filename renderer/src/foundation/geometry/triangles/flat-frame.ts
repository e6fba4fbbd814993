import { vecCross, vecNormalize, type Vec3 } from "../../basics/math/vec3.ts";

/** Two unit vectors that make a right-handed frame with the given one. */
export function flatFrame(normal: Vec3): readonly [u: Vec3, v: Vec3] {
  const u = vecNormalize(vecCross(normal, Math.abs(normal[0]) < 0.9 ? [1, 0, 0] : [0, 1, 0]));
  return [u, vecCross(normal, u)];
}
