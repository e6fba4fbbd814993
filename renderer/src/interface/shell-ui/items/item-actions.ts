/*
 * Carries out what the rows of the items tree ask for: selecting, showing or hiding, renaming, and
 * giving a clicked item to the active tool. Every function reads the stores at the moment of the
 * call, so rows needn't subscribe to them. Items are changed by kind, since bodies, meshes and the
 * rest have separate actions in the stores.
 */
import { selectionItemsEqual } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { acceptPick, pickedItems } from "#store/picking/pick-session.ts";
import { isFeatureTool, isPickTool } from "#store/tools/active-tool.ts";
import { pickToReference, type DraftPick } from "#store/tools/draft-pick.ts";
import { acceptDraftPick } from "#store/tools/draft-tools.ts";
import { viewportToolFor } from "#view/extensions/viewport-tools.ts";

import { applyReferenceRepair } from "../repair/repair-actions.ts";
import { referenceRepairStore } from "../repair/repair-store.ts";

import type { ItemsEntry } from "./items-entries.ts";

/** Selects them, or gives them to the command that is collecting what it needs. */
export function selectEntries(entries: readonly ItemsEntry[]): void {
  const state = documentStore.getState();
  // Without a tool that collects picks, the entries replace the whole selection.
  if (!isPickTool(state.activeTool)) {
    state.setSelection(entries.map(({ item }) => item));
    return;
  }
  for (const { item } of entries) {
    // A second pick would take it away again.
    state.updatePickSession((session) =>
      pickedItems(session).some((held) => selectionItemsEqual(held, item))
        ? session
        : acceptPick(session, item, documentStore.getState()),
    );
  }
}

export function setItemsVisible(entries: readonly ItemsEntry[], visible: boolean): void {
  const state = documentStore.getState();
  const bodyIds = entries.filter(({ kind }) => kind === "body").map(({ id }) => id);
  // Bodies go in one call, and none is made for an empty list; the other kinds follow one by one.
  if (bodyIds.length > 0) state[visible ? "showBodies" : "hideBodies"](bodyIds);
  for (const { kind, id } of entries) {
    // A mesh stores whether it is hidden, so the flag is turned round.
    if (kind === "mesh") state.setReferenceMeshHidden(id, !visible);
    else if (kind !== "body") state.setSketchVisible(id, visible);
  }
}

/** Sketches and datums have the names of their steps, which the History changes. */
export const canRename = ({ kind }: ItemsEntry): boolean => kind === "body" || kind === "mesh" || kind === "image";

/**
 * Whatever is neither a body nor a mesh is renamed as a feature. Callers have to ask canRename
 * first, as this doesn't check the kind.
 */
export function renameItem({ kind, id }: ItemsEntry, name: string): void {
  if (kind === "body") itemsStore.getState().renameBody(id, name);
  else if (kind === "mesh") documentStore.getState().renameReferenceMesh(id, name);
  else documentStore.getState().renameFeature(id, name);
}

/** Offers a clicked row to what is waiting for picks; true when the click is taken and selects nothing. */
export function routeItemClickToTool({ kind, id, item }: ItemsEntry): boolean {
  const state = documentStore.getState();
  const { activeTool, evaluation, features } = state;
  // With no tool active, a click can still serve a reference repair that is under way.
  if (!activeTool) {
    if (!referenceRepairStore.getState().session) return false;
    void applyReferenceRepair(item);
    return true;
  }
  if (isFeatureTool(activeTool)) {
    // An image is picked by the id of its feature; other items need a reference, and those without
    // one are left to be selected.
    const pick: DraftPick | null = kind === "image" ? { kind, featureId: id } : pickToReference(item);
    if (!pick) return false;
    const draft = acceptDraftPick(activeTool.draft, pick, evaluation, features);
    // The same draft object back means that the tool had no use for the image, so the click
    // selects it. For other kinds the click counts as taken even then.
    if (kind === "image" && draft === activeTool.draft) return false;
    state.updateFeatureDraft(() => draft);
    return true;
  }
  if (kind === "mesh" || kind === "image") return false;
  // Other tools may supply a pickItem of their own; without one the click selects as usual.
  if (!isPickTool(activeTool)) return viewportToolFor(activeTool.kind)?.pickItem?.(item) ?? false;
  state.updatePickSession((session) => acceptPick(session, item, state));
  return true;
}
