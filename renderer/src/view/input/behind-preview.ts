/*
 * Finds the face that a click means while a draft still awaits its place, looking through the
 * draft's own preview.
 */
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import { viewedCut } from "#store/document/view-state.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { draftAwaitsPlace } from "#store/tools/draft-tools.ts";
import type { ViewportClickContext } from "#view/extensions/viewport-clicks.ts";
import { shownFaceHits } from "#view/picking/surface-point.ts";

/** The new part stands in the middle of the model until it is put somewhere, which is often right there. */
export function faceBehindPreview(
  draft: FeatureDraft,
  click: Pick<ViewportClickContext, "state" | "ray" | "visibleBodies">,
): SelectionItemOf<"face"> | null {
  // Once the draft has its place no ray is asked for, and the answer is null.
  const ray = draftAwaitsPlace(draft) ? click.ray() : null;
  if (!ray) return null;
  const { evaluation, viewState } = click.state;
  // A preview is visible but not in the evaluation; left in, it could be hit before the model's
  // own face.
  const bodies = click.visibleBodies().filter(({ id }) => findBody(evaluation, id));
  const [hit] = shownFaceHits(bodies, ray, viewedCut(viewState));
  return hit ? { kind: "face", bodyId: hit.bodyId, faceKey: hit.faceKey } : null;
}
