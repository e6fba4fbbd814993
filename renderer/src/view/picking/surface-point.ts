import { vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { sectionPlaneEquation } from "#foundation/viewing/section/section-plane.ts";

import type { SceneSection } from "../scene/scene-inputs.ts";

import type { PickTarget } from "./pick-target.ts";
import { pointOnRay, rayFaceHits } from "./ray-picks.ts";

/** Every face that the ray meets where the section plane has left it, the nearest first. */
export function shownFaceHits(
  bodies: readonly ResultBody[],
  ray: Ray,
  section: SceneSection,
): ReturnType<typeof rayFaceHits> {
  const hits = rayFaceHits(bodies, ray);
  if (!section.enabled) return hits;
  const { normal, offset } = sectionPlaneEquation(section);
  return hits.filter(({ t }) => vecDot(normal, pointOnRay(ray, t)) <= offset);
}

/** Where a ray first meets what is shown of the bodies: on the cut, when that is what was picked. */
export function surfacePoint(
  bodies: readonly ResultBody[],
  ray: Ray,
  section: SceneSection,
  pick: PickTarget | null,
): Vec3 | null {
  if (pick?.kind === "body") {
    const { normal, offset } = sectionPlaneEquation(section);
    return intersectRayPlane(ray.origin, ray.direction, vecScale(normal, offset), normal);
  }
  const [first] = shownFaceHits(bodies, ray, section);
  return first ? pointOnRay(ray, first.t) : null;
}
