import { closestLineParameter, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";

/** Follows a ray along an axis from the place where the axis was grabbed, so that the value doesn't jump. */
export function axisDragGrab(origin: Vec3, dir: Vec3, startRay: Ray | null, startValue: number): (ray: Ray) => number {
  const parameterOf = (ray: Ray): number => closestLineParameter(origin, dir, ray.origin, ray.direction);
  let grabbed = startRay && parameterOf(startRay);
  return (ray) => {
    const parameter = parameterOf(ray);
    grabbed ??= parameter;
    return startValue + parameter - grabbed;
  };
}
