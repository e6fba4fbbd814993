import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { isFeatureTool } from "#store/tools/active-tool.ts";
import { acceptDraftPick } from "#store/tools/draft-tools.ts";
import type { ViewportClick, ViewportClickContext } from "#view/extensions/viewport-clicks.ts";

import { imageHitByRay, SAME_DEPTH, type ImageHit } from "./shown-pictures.ts";

/** Whether the image, met at `t`, is what the user sees under the pointer, and not what was picked there. */
function isSeen(context: ViewportClickContext, { origin, direction }: Ray, t: number): boolean {
  const { pick, state } = context;
  if (!pick) return true;
  const surface = context.surfacePoint();
  if (surface) return vecDistance(surface, origin) >= t - SAME_DEPTH;
  const sketch = "featureId" in pick && findSketch(state.evaluation, pick.featureId);
  const point = sketch && intersectRayPlane(origin, direction, sketch.frame.origin, sketch.frame.normal);
  // What was traced over an image lies in its plane, and is meant.
  return point ? vecDistance(point, origin) > t + SAME_DEPTH : false;
}

function clickedImage(context: ViewportClickContext): ImageHit | null {
  const ray = context.ray();
  const hit = ray && imageHitByRay(context.state, ray);
  return hit && isSeen(context, ray, hit.t) ? hit : null;
}

export const selectImageClick: ViewportClick = {
  id: "canvas.imagePick",
  order: 900,
  click(context) {
    const hit = clickedImage(context);
    if (hit) context.state.select({ kind: "feature", featureId: hit.featureId }, { additive: context.additive });
    return hit !== null;
  },
};

/** Hands the image to the running tool, such as a split or a turn; others go on with what lies under it. */
export const imageForToolClick: ViewportClick = {
  id: "canvas.imageToolPick",
  order: 905,
  duringTool: true,
  click(context) {
    const { state } = context;
    const { activeTool } = state;
    const hit = isFeatureTool(activeTool) ? clickedImage(context) : null;
    if (!hit) return false;
    state.updateFeatureDraft((draft, evaluation) =>
      acceptDraftPick(draft, { kind: "image", featureId: hit.featureId }, evaluation, state.features),
    );
    const { activeTool: after } = documentStore.getState();
    return isFeatureTool(after) && isFeatureTool(activeTool) && after.draft !== activeTool.draft;
  },
};
