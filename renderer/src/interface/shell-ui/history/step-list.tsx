/*
 * Lays out the visible steps and the rollback marker, and owns what the cards share: the anchor
 * for range selection, the step that holds the Tab stop, and the drop position. Steps, selection
 * and errors come from the document store, while the filter and the set of open cards belong to
 * the parent. A card reports a click, focus or deletion by id; the handlers here turn it into
 * store calls, and the store's change draws the cards anew.
 */
import { useLayoutEffect, useRef, useState, type ReactNode, type RefObject } from "react";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { rewordBodyNames } from "#foundation/model/items/reword-body-names.ts";
import { reveal, revealInPanel } from "#interface/kit/reveal.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { rowIn, rowsBetween, type Modifiers } from "../dock/row-keys.ts";
import { useStableCallback } from "../dock/use-stable-callback.ts";
import { uiStore } from "../ui-store.ts";

import { HistoryStepCard } from "./history-step-card.tsx";
import { RollbackMarker } from "./rollback-marker.tsx";
import { useSteadyDoubleClick } from "./steady-double-click.ts";
import { openStep, selectedStepIds, stepItem } from "./step-actions.ts";
import { useStepDrop } from "./use-step-drop.ts";

interface StepListProps {
  /** The ids of the steps that pass the filter. */
  readonly visible: readonly string[];
  readonly expanded: ReadonlySet<string>;
  /**
   * Makes the whole list inert, so neither pointer nor keyboard reaches a card.
   */
  readonly isLocked: boolean;
  readonly onToggleExpanded: (id: string) => void;
}

/** A long History would hide what the user has just made. That is nothing in a project that opens, or behind Home. */
function useScrollToNewStep(list: RefObject<HTMLElement | null>, steps: readonly FeatureRecord[]): void {
  const project = useSelected(documentStore, (state) => state.documentGeneration);
  const known = useRef({ project, steps });
  useLayoutEffect(() => {
    const before = known.current;
    // Updated before the early return, so that steps which arrive with another project or behind
    // Home don't count as new at the next change.
    known.current = { project, steps };
    if (before.project !== project || uiStore.getState().homeOpen) return;
    const ids = new Set(before.steps.map(({ id }) => id));
    // When several steps arrive at once, the last one is shown.
    const added = steps.findLast(({ id }) => !ids.has(id));
    if (added) revealInPanel(rowIn(list.current, added.id));
  }, [list, project, steps]);
}

/** The cards, with the rollback marker among them. */
export function StepList({ visible, expanded, isLocked, onToggleExpanded }: StepListProps): ReactNode {
  const features = useSelected(documentStore, (state) => state.features);
  const selection = useSelected(documentStore, (state) => state.selection);
  const { errors, warnings, bodies } = useSelected(documentStore, (state) => state.evaluation);
  const names = useSelected(itemsStore, (items) => items.names);
  const rollbackBefore = useSelected(documentStore, (state) => state.rollbackBefore);
  const toolActive = useSelected(documentStore, (state) => state.activeTool !== null);
  const list = useRef<HTMLDivElement>(null);
  useScrollToNewStep(list, features);
  const anchor = useRef<string | null>(null);
  const [focused, setFocused] = useState("");

  // A plain click selects one step and opens or closes it, Ctrl or Cmd adds or removes it, and
  // Shift takes the visible rows from the anchor. Ctrl with Shift counts as Ctrl.
  const select = useStableCallback((id: string, { shiftKey, ctrlKey, metaKey }: Modifiers) => {
    const state = documentStore.getState();
    const toggles = ctrlKey || metaKey;
    const range = shiftKey && !toggles ? rowsBetween(visible, anchor.current, id) : null;
    // The anchor stays where it is, so after B to D a Shift click on C gives B to C. Without a
    // range, the click goes on as a plain one.
    if (range) {
      state.setSelection(range.map(stepItem));
      return;
    }
    anchor.current = id;
    if (toggles) state.toggle(stepItem(id));
    else {
      state.select(stepItem(id));
      onToggleExpanded(id);
      // What opens under the last row in sight would lie out of it.
      requestAnimationFrame(() => reveal(rowIn(list.current, id)?.closest(".kor-step") ?? null));
    }
  });

  /** The focus passes to the nearest step that stays. */
  const remove = useStableCallback((ids: readonly string[], at: string) => {
    const stays = (id: string): boolean => !ids.includes(id);
    // Chosen before the deletion, while the removed rows still have a place. Of A, B, C, D,
    // deleting B and C at B passes the focus to D; deleting D finds nothing after it and falls
    // back to C.
    const heir = visible.slice(visible.indexOf(at)).find(stays) ?? visible.findLast(stays);
    documentStore.getState().deleteFeature(ids);
    if (heir !== undefined) rowIn(list.current, heir)?.focus();
  });

  const doubleClick = useSteadyDoubleClick((id) => {
    const step = features.find((feature) => feature.id === id);
    if (step) openStep(step);
  });

  const { dropIndex, dropHandlers } = useStepDrop(features.length);
  // A drop index names the gap before the step of that index, so one gap lies between two cards,
  // and only one of them should mark it.
  const dropMark = (index: number): "before" | "after" | undefined => {
    if (dropIndex === index) return "before";
    // If the next step is filtered out, or there is none, no card can show "before" for that gap.
    // With B hidden among A, B, C, gap 1 is marked after A.
    const isLastOfRun = !shown.has(features[index + 1]?.id ?? "");
    return dropIndex === index + 1 && isLastOfRun ? "after" : undefined;
  };

  const reword = (message: string | undefined) => message && rewordBodyNames(message, bodies, { names });
  const shown = new Set(visible);
  const selected = new Set(selectedStepIds(selection));
  // If the focused step is filtered out or deleted, the first visible card takes the Tab stop, so
  // the keyboard can still enter the list.
  const current = shown.has(focused) ? focused : visible[0];
  const rolledBackFrom = features.findIndex(({ id }) => id === rollbackBefore);
  // Without a rollback the marker stands behind the last step. With five steps and a rollback
  // before the fourth, it is 3, and the cards at 3 and 4 are rolled back.
  const markerIndex = rolledBackFrom < 0 ? features.length : rolledBackFrom;
  // A hidden step leaves false in its slot, which React doesn't draw. The array thus stays as long
  // as features, and markerIndex fits it without conversion.
  const cards = features.map(
    (feature, index): ReactNode =>
      shown.has(feature.id) && (
        <HistoryStepCard
          key={feature.id}
          feature={feature}
          index={index}
          selected={selected.has(feature.id)}
          expanded={expanded.has(feature.id)}
          rolledBack={index >= markerIndex}
          current={feature.id === current}
          error={reword(errors[feature.id])}
          warning={reword(warnings[feature.id])}
          drop={dropIndex === null ? undefined : dropMark(index)}
          onSelect={select}
          onFocus={setFocused}
          onDelete={remove}
        />
      ),
  );
  const marker = (
    <RollbackMarker
      key="rollback marker"
      index={markerIndex}
      rolledBack={features.length - markerIndex}
      disabled={toolActive}
    />
  );
  return (
    <div ref={list} inert={isLocked} {...doubleClick} {...dropHandlers}>
      {cards.toSpliced(markerIndex, 0, marker)}
    </div>
  );
}
