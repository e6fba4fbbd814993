/*
 * Turns an angle on a handle's arc into a point in space, from two perpendicular unit directions
 * in the arc's plane.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAdd, vecCross, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { AngleHandle } from "./tool-view.ts";

/** The point of a handle's arc at an angle in degrees. */
export function arcPoint(
  { center, axis, ref, radius }: Pick<AngleHandle, "center" | "axis" | "ref" | "radius">,
  degrees: number,
): Vec3 {
  const angle = toRadians(degrees);
  const start = vecNormalize(ref);
  // With the axis along +Z and ref along +X this is +Y, so 90° lies there.
  const towards = vecNormalize(vecCross(axis, start));
  const direction = vecAdd(vecScale(start, Math.cos(angle)), vecScale(towards, Math.sin(angle)));
  return vecAdd(center, vecScale(direction, radius));
}
