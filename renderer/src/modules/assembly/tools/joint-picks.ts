import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import type { ViewportClick } from "#view/extensions/viewport-clicks.ts";

import { jointToolStore, updateJointTool } from "../joint-tool-store.ts";
import type { JointPick } from "../proposals/joint-proposal.ts";

export function jointPickOf(item: SelectionItem): JointPick | null {
  if (item.kind === "face") return { kind: "face", bodyId: item.bodyId, key: item.faceKey };
  return item.kind === "edge" ? { kind: "edge", bodyId: item.bodyId, key: item.edgeKey } : null;
}

export function jointPickLabel({ kind, bodyId }: JointPick): string {
  const body = findBody(documentStore.getState().evaluation, bodyId);
  return `${kind === "face" ? "Face" : "Edge"} of ${body ? bodyDisplayName(body, itemsStore.getState()) : bodyId}`;
}

/** Another pick on the moving body takes the place of the first. False when the tool isn't open. */
export function routeJointToolPick(pick: JointPick): boolean {
  const { jointTool } = jointToolStore.getState();
  if (!jointTool) return false;
  const { moving, fixJointId } = jointTool;
  const isSecond = fixJointId === undefined && moving !== null && moving.bodyId !== pick.bodyId;
  updateJointTool({ ...(isSecond ? { fixed: pick } : { moving: pick }), error: null });
  return true;
}

export const jointToolClick: ViewportClick = {
  id: "assembly.jointTool",
  order: 40,
  click({ item }) {
    if (!item || !jointToolStore.getState().jointTool) return false;
    const pick = jointPickOf(item);
    return pick ? routeJointToolPick(pick) : item.kind === "body";
  },
};
