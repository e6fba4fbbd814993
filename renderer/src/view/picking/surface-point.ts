import { vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { PlaneEquation } from "#foundation/viewing/section/section-plane.ts";

import type { PickTarget } from "./pick-target.ts";
import { pointOnRay, rayFaceHits } from "./ray-picks.ts";

/** Every face that the ray meets where the section plane has left it, the nearest first. */
export function shownFaceHits(
  bodies: readonly ResultBody[],
  ray: Ray,
  cut: PlaneEquation | null,
): ReturnType<typeof rayFaceHits> {
  const hits = rayFaceHits(bodies, ray);
  return cut ? hits.filter(({ t }) => vecDot(cut.normal, pointOnRay(ray, t)) <= cut.offset) : hits;
}

/** Where a ray first meets what is shown of the bodies: on the cut, when that is what was picked. */
export function surfacePoint(
  bodies: readonly ResultBody[],
  ray: Ray,
  cut: PlaneEquation | null,
  pick: PickTarget | null,
): Vec3 | null {
  if (cut && pick?.kind === "body") {
    return intersectRayPlane(ray.origin, ray.direction, vecScale(cut.normal, cut.offset), cut.normal);
  }
  const [first] = shownFaceHits(bodies, ray, cut);
  return first ? pointOnRay(ray, first.t) : null;
}
