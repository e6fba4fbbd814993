/*
 * Carries a history step or the rollback marker through a drag: the start stores a payload under
 * its own type, the pointer gives an insertion index, and the drop applies it.
 */
import type { DragEvent } from "react";

import { documentStore } from "#store/document/document-store.ts";

import { moveStepTo } from "./step-actions.ts";

const STEP_TYPE = "application/x-orvk-step";
const MARKER_TYPE = "application/x-orvk-rollback";

function startDrag({ dataTransfer }: DragEvent, type: string, data: string): void {
  dataTransfer.setData(type, data);
  dataTransfer.effectAllowed = "move";
}

export const dragStep = (event: DragEvent, id: string): void => startDrag(event, STEP_TYPE, id);
export const dragMarker = (event: DragEvent): void => startDrag(event, MARKER_TYPE, "1");

/** Before which step the drag would land; null for other drags, and between the zones (`data-drop-index`). */
export function insertionIndex({ dataTransfer, target, clientY }: DragEvent, stepCount: number): number | null {
  // Looks at the types alone, since browsers withhold the data itself until the drop.
  const isOurs = dataTransfer.types.includes(STEP_TYPE) || dataTransfer.types.includes(MARKER_TYPE);
  const zone = isOurs && target instanceof Element ? target.closest<HTMLElement>("[data-drop-index]") : null;
  if (!zone) return null;
  const { top, height } = zone.getBoundingClientRect();
  // The marker has no lower half: it stands for one gap.
  const isBelow = clientY > top + height / 2 && zone.dataset.marker === undefined;
  return Math.min(stepCount, Number(zone.dataset.dropIndex) + (isBelow ? 1 : 0));
}

export function dropAt({ dataTransfer }: DragEvent, index: number): void {
  const state = documentStore.getState();
  if (dataTransfer.types.includes(MARKER_TYPE)) {
    // An index past the last step finds none, and null ends the rollback.
    state.setRollback(state.features[index]?.id ?? null);
    return;
  }
  const dragged = dataTransfer.getData(STEP_TYPE);
  const from = state.features.findIndex(({ id }) => id === dragged);
  // The index still counts the dragged step. Moving step 1 to index 4 means place 3 once it is
  // taken out.
  if (from >= 0) moveStepTo(state, from, index > from ? index - 1 : index);
}
