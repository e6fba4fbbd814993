/*
 * Picks out the reference images and decals that are shown, and finds the image that a ray meets
 * first. Both lists come from one filter over the document's steps, which drops the inactive, the
 * suppressed and the hidden ones. The ray test walks the same list of images, so an image that
 * isn't shown can't be hit either.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { isDecal, type DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import {
  isReferenceImage,
  type ReferenceImageFeature,
} from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { planeCoordinates } from "#foundation/model/references/plane-frame.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";

import { isInsideImage, placedImageFrame } from "../placement/image-placement.ts";

type ShownSteps = Pick<DocumentState, "features" | "rollbackBefore" | "sketchVisibility">;

/**
 * A step without an entry in `sketchVisibility` counts as shown; only an explicit false hides it.
 */
const shownSteps = ({ features, rollbackBefore, sketchVisibility }: ShownSteps): readonly FeatureRecord[] =>
  activeFeatures(features, rollbackBefore).filter(
    ({ id, suppressed }) => !suppressed && sketchVisibility[id] !== false,
  );

export const shownImages = (state: ShownSteps): readonly ReferenceImageFeature[] =>
  shownSteps(state).filter(isReferenceImage);

export const shownDecals = (state: ShownSteps): readonly DecalFeature[] => shownSteps(state).filter(isDecal);

export interface ImageHit {
  readonly featureId: string;
  /** From the ray's origin, in millimetres. */
  readonly t: number;
}

/** Images at the same depth are drawn in the order of their steps. */
export const SAME_DEPTH = 1e-6;

/** The image that the ray meets first. */
export function imageHitByRay(state: ShownSteps & Pick<DocumentState, "evaluation">, ray: Ray): ImageHit | null {
  let best: ImageHit | null = null;
  for (const image of shownImages(state)) {
    const frame = placedImageFrame(image, state.evaluation);
    const point = frame && intersectRayPlane(ray.origin, ray.direction, frame.origin, frame.normal);
    // An image without a frame, or whose plane the ray doesn't meet, is passed over.
    if (!frame || !point) continue;
    const { u, v } = planeCoordinates(frame, point);
    const t = vecDistance(point, ray.origin);
    // The tolerance lets a later step win at equal depth, as it is drawn on top: after a hit at
    // 100, one at 100.0000005 replaces it and one at 100.1 doesn't.
    if (isInsideImage(image, [u, v]) && t <= (best?.t ?? Infinity) + SAME_DEPTH) best = { featureId: image.id, t };
  }
  return best;
}
