import { vecCross, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

/**
 * Which way a picture's right and top run along the axes of a face. Faces that look back, left or down keep the world's
 * axes: seen from outside the body, writing along them would be mirrored.
 */
export function seenFromOutside({ u, v, normal }: Omit<PlaneFrame, "origin">): readonly [right: 1 | -1, top: 1 | -1] {
  if (vecDot(vecCross(u, v), normal) >= 0) return [1, 1];
  return isUpright(v) ? [-1, 1] : [1, -1];
}

const isUpright = ([, , z]: Vec3): boolean => Math.abs(z) > 0.5;
