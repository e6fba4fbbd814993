import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { sectionPlaneEquation } from "#foundation/viewing/section/section-plane.ts";

import type { SceneSection } from "../scene/scene-inputs.ts";

import { pointOnRay, rayFaceHits } from "./ray-picks.ts";

/** Where a ray first meets what the section plane leaves of the bodies. */
export function surfacePoint(bodies: readonly ResultBody[], ray: Ray, section: SceneSection): Vec3 | null {
  const { normal, offset } = sectionPlaneEquation(section);
  const points = rayFaceHits(bodies, ray).map(({ t }) => pointOnRay(ray, t));
  return points.find((point) => !section.enabled || vecDot(normal, point) <= offset) ?? null;
}
