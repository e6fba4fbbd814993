/*
 * Turns clicks in the viewport into picks for the joint tool. jointToolClick takes a face or edge
 * straight from the clicked item, or looks beneath a sketch curve or profile, and
 * routeJointToolPick decides which of the tool's two places the pick fills.
 */
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewedCut } from "#store/document/view-state.ts";
import { itemsStore } from "#store/items-store.ts";
import type { ViewportClick, ViewportClickContext } from "#view/extensions/viewport-clicks.ts";
import { HIT_TOLERANCE_PX } from "#view/input/click-candidates.ts";
import { nearestEdgesOnScreen } from "#view/picking/ray-picks.ts";
import { shownFaceHits } from "#view/picking/surface-point.ts";

import { jointToolStore, updateJointTool } from "../joint-tool-store.ts";
import type { JointPick } from "../proposals/joint-proposal.ts";

export function jointPickOf(item: SelectionItem): JointPick | null {
  if (item.kind === "face") return { kind: "face", bodyId: item.bodyId, key: item.faceKey };
  return item.kind === "edge" ? { kind: "edge", bodyId: item.bodyId, key: item.edgeKey } : null;
}

export function jointPickLabel({ kind, bodyId }: JointPick): string {
  // A body that is no longer in the evaluation is labelled with its id.
  const body = findBody(documentStore.getState().evaluation, bodyId);
  return `${kind === "face" ? "Face" : "Edge"} of ${body ? bodyDisplayName(body, itemsStore.getState()) : bodyId}`;
}

/** Another pick on the moving body takes the place of the first. False when the tool isn't open. */
export function routeJointToolPick(pick: JointPick): boolean {
  const { jointTool } = jointToolStore.getState();
  if (!jointTool) return false;
  const { moving, fixJointId } = jointTool;
  // The body decides the place: with the first pick on body A, a pick on B becomes `fixed`, and a
  // later one on C replaces B. While an existing joint gets a new axis there is no second place,
  // so each pick goes to `moving`.
  const isSecond = fixJointId === undefined && moving !== null && moving.bodyId !== pick.bodyId;
  updateJointTool({ ...(isSecond ? { fixed: pick } : { moving: pick }), error: null });
  return true;
}

/** A sketch that is still shown covers the very rim of the hole that was made from it. */
function pickUnderSketch(context: ViewportClickContext): JointPick | null {
  const { pick, state, hostPoint, touch } = context;
  // Also ends here when nothing was picked, since a missing pick is neither kind.
  if (pick?.kind !== "sketchCurve" && pick?.kind !== "sketchProfile") return null;
  const bodies = context.visibleBodies().filter(({ id }) => findBody(state.evaluation, id));
  const ray = context.ray();
  // Without a ray, or with no face under it, `face` is undefined and the search below goes over
  // the edges of all these bodies. A click in the opening of a hole can thus still find its rim.
  const [face] = ray ? shownFaceHits(bodies, ray, viewedCut(state.viewState)) : [];
  const body = face && findBody({ bodies }, face.bodyId);
  // Other edges than those around the face that is seen may lie behind it.
  const seen = body
    ? [{ ...body, edges: findFace(body, face.faceKey)?.edgeIndices.flatMap((at) => body.edges[at] ?? []) ?? [] }]
    : bodies;
  // Touch and mouse each have their own tolerance, in pixels on the screen.
  const reach = HIT_TOLERANCE_PX[touch ? "touch" : "mouse"];
  const [edge] = nearestEdgesOnScreen(seen, (point) => context.project(point), hostPoint, reach);
  // An edge within reach goes before the face, or the rim could not be picked while the face
  // beside it is under the pointer.
  if (edge) return { kind: "edge", bodyId: edge.bodyId, key: edge.edgeKey };
  return face ? { kind: "face", bodyId: face.bodyId, key: face.faceKey } : null;
}

export const jointToolClick: ViewportClick = {
  id: "assembly.jointTool",
  order: 40,
  click(context) {
    const { item } = context;
    if (!item || !jointToolStore.getState().jointTool) return false;
    const pick = jointPickOf(item) ?? pickUnderSketch(context);
    // A plain body gives no pick but still answers true while the tool is open. Other items
    // without a pick answer false, as does any click when the tool is closed.
    return pick ? routeJointToolPick(pick) : item.kind === "body";
  },
};
