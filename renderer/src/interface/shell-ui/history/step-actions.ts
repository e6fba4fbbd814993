/*
 * Holds what the cards, the list and the menu do to steps. Changes of order and copies build a new
 * array of steps and go through one commit, which reports a refusal and tells the caller whether
 * it went through. The functions take the document state as an argument, so a caller should pass a
 * fresh one: positions and selection are read from it as it stands.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { leaseBlocksEdits } from "#store/edit-lease.ts";
import { notify } from "#store/notices.ts";
import { viewportModeOpensOnDoubleClick } from "#view/extensions/viewport-modes.ts";

import { uiStore } from "../ui-store.ts";

import { stepGeometryItems } from "./step-geometry.ts";
import { moveStep, validateStepMove } from "./step-order.ts";

export const stepItem = (featureId: string): SelectionItem => ({ kind: "feature", featureId });

export const selectedStepIds = (selection: readonly SelectionItem[]): readonly string[] =>
  selection.flatMap((item) => (item.kind === "feature" ? [item.featureId] : []));

function commitSteps(
  state: DocumentState,
  steps: readonly FeatureRecord[],
  selection: readonly SelectionItem[],
): boolean {
  // Under a lease the store has told the true reason already.
  const isCommitted = state.commitDocumentChange(steps, { keepRollback: true, selection });
  // A refusal is told once: here for a running tool, or by the store when a lease blocks the edit.
  if (!isCommitted && !leaseBlocksEdits()) notify("Finish the running tool first.", "warning");
  return isCommitted;
}

export function moveStepTo(state: DocumentState, from: number, to: number): void {
  if (from === to) return;
  // Taken before the commit, so the index from still points into the old order when the marker is
  // put right below.
  const { features, rollbackBefore, selection } = state;
  const verdict = validateStepMove(features, from, to);
  if (!verdict.ok) {
    notify(verdict.reason, "warning");
    return;
  }
  // With A, B, C, D and the marker before C, moving C to the front gives C, A, B, D, and the
  // marker goes before D. Had C been the last step, null would put it at the end.
  const isCommitted = commitSteps(state, moveStep(features, from, to), selection);
  // The marker stays in its place, and does not go along with the step behind it.
  if (isCommitted && features[from]?.id === rollbackBefore) state.setRollback(features[from + 1]?.id ?? null);
}

/**
 * "Hole 12" gives "Hole". A name that is only a number, such as "12", has no space before its
 * digits and stays whole.
 */
const baseStepName = (name: string): string => name.replace(/\s+\d+$/, "").trim() || name;

export function duplicateStep(state: DocumentState, step: FeatureRecord): void {
  const { features } = state;
  const index = features.findIndex(({ id }) => id === step.id);
  if (index < 0) return;
  // Records are never changed in place, so the copy may share what it holds.
  const copy = {
    ...step,
    id: state.allocateFeatureId(step.kind),
    name: nextFeatureName(baseStepName(step.name), features),
  };
  // The copy goes right behind its original and becomes the whole selection.
  commitSteps(state, features.toSpliced(index + 1, 0, copy), [stepItem(copy.id)]);
}

export function zoomToStep({ features, evaluation }: DocumentState, step: FeatureRecord): void {
  const items = stepGeometryItems(step, features, evaluation);
  if (items.length > 0) uiStore.getState().sendCamera({ kind: "fitItems", items });
  else notify(`"${step.name}" has no geometry to zoom to.`);
}

/** A key on one of several selected steps acts on them all. */
export function cardActionTargets({ selection }: DocumentState, id: string): readonly string[] {
  const selected = selectedStepIds(selection);
  return selected.includes(id) ? selected : [id];
}

export function toggleSuppressed(state: DocumentState, ids: readonly string[]): void {
  // One active step is enough to suppress them all; only when all are suppressed does the next
  // press bring them back. So a mixed pair is first suppressed together, then unsuppressed
  // together.
  const isAnyActive = state.features.some(({ id, suppressed }) => !suppressed && ids.includes(id));
  state.setSuppressed(ids, isAnyActive);
}

/** What a double click does. */
export function openStep({ id, kind }: FeatureRecord): void {
  if (kind === "sketch") viewportModeOpensOnDoubleClick({ kind: "sketchProfile", featureId: id });
}
