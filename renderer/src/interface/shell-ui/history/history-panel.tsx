/*
 * Shows the steps of the document as a list that can be filtered, expanded and selected as a
 * whole. Steps, evaluation, selection and isolation come from the document store; which cards are
 * open and whether the filter is on is kept here. From these the panel derives the visible ids,
 * which feed the list, the expand button and select-all alike, so that none of them acts on a
 * hidden step.
 */
import ChevronsDownUp from "lucide-react/icons/chevrons-down-up";
import ChevronsUpDown from "lucide-react/icons/chevrons-up-down";
import ListFilter from "lucide-react/icons/list-filter";
import Merge from "lucide-react/icons/merge";
import { useCallback, useMemo, useState, type KeyboardEvent, type ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { useCloseWithProject } from "#interface/kit/layers/use-close-with-project.ts";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { consumeKey, isSelectAllKey, moveRowFocus } from "../dock/row-keys.ts";
import { useVisibleAgentLease } from "../frame/visible-lease.ts";
import { mergeHistoryDialogStore } from "../merge-history/merge-dialog.ts";

import { stepItem } from "./step-actions.ts";
import { StepList } from "./step-list.tsx";
import { historyFilterItems, stepsForSelection } from "./steps-for-selection.ts";

import "./history-panel.css";

/**
 * Missing items are asked about first, so the hint on what to select shows even while the filter
 * is on.
 */
function filterTip(isOn: boolean, hasItems: boolean, subject: string): string {
  if (!hasItems)
    return "Show only steps of the selection or of the isolated objects (select or isolate something first)";
  return isOn ? "Show all steps" : `Show only steps of ${subject}`;
}

/** The steps of the model, each of which stays editable. */
export function HistoryPanel(): ReactNode {
  // Each value is selected by itself, so that a change elsewhere in the document state, such as
  // the hover, renders nothing here.
  const features = useSelected(documentStore, (state) => state.features);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  const selection = useSelected(documentStore, (state) => state.selection);
  const isolatedBodyIds = useSelected(documentStore, (state) => state.isolatedBodyIds);
  // Selected as a boolean: moving the marker from one step to another doesn't change it.
  const isRolledBack = useSelected(documentStore, (state) => state.rollbackBefore !== null);
  // A transient lease counts only once it has lasted for the delay in `useVisibleAgentLease`, so a
  // short one doesn't lock the list.
  const isLocked = useVisibleAgentLease() !== null;
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  const [isFilterOn, setFilterOn] = useState(false);
  // Another project has steps of the same ids.
  useCloseWithProject(useCallback(() => setExpanded(new Set()), []));

  const items = useMemo(() => historyFilterItems(selection, isolatedBodyIds), [selection, isolatedBodyIds]);
  const visible = useMemo(() => {
    // Null means no restriction. The filter can stay on with nothing to filter by; it then shows
    // all steps and takes hold again at the next selection.
    const wanted = isFilterOn && items.length > 0 ? stepsForSelection(features, evaluation, items) : null;
    // Filters the features rather than listing the wanted ids, which keeps the order of the
    // history.
    return features.map(({ id }) => id).filter((id) => wanted?.has(id) ?? true);
  }, [features, evaluation, items, isFilterOn]);
  const isEmpty = features.length === 0;
  // `every` is true for an empty list, so the length is checked too. Open cards that the filter
  // hides don't matter.
  const isAllExpanded = visible.length > 0 && visible.every((id) => expanded.has(id));
  // With neither, the words go unseen: the tip answers before it needs them, and the list is empty
  // only without steps.
  const subject = selection.length > 0 ? "the selection" : "the isolated objects";

  const toggleExpanded = (id: string): void => {
    // A copy, since React would skip the render if it got the same set back.
    const toggled = new Set(expanded);
    // `delete` returns false when the id wasn't there, which is the case for adding it.
    if (!toggled.delete(id)) toggled.add(id);
    setExpanded(toggled);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>): void => {
    // Handles only keys pressed on a row itself; select-all below also works from elsewhere in the
    // panel, except in an input.
    moveRowFocus(event);
    if (!isSelectAllKey(event)) return;
    consumeKey(event);
    // With the filter on, this selects the two steps behind a body, say, and not all five.
    documentStore.getState().setSelection(visible.map(stepItem));
  };

  const actions = (
    <>
      <IconButton
        icon={isAllExpanded ? ChevronsDownUp : ChevronsUpDown}
        label={isAllExpanded ? "Collapse all steps" : "Expand all steps"}
        disabled={isEmpty}
        data-lock-free=""
        onClick={() => setExpanded(new Set(isAllExpanded ? [] : visible))}
      />
      <IconButton
        icon={ListFilter}
        label="Filter to selection or isolated objects"
        tip={filterTip(isFilterOn, items.length > 0, subject)}
        pressed={isFilterOn}
        data-lock-free=""
        onClick={() => setFilterOn(!isFilterOn)}
      />
      <IconButton
        icon={Merge}
        label="Merge History"
        tip="Merge History: the steps become one, sketches and variables optional"
        disabled={isEmpty || isRolledBack}
        onClick={() => mergeHistoryDialogStore.getState().setOpen(true)}
      />
    </>
  );
  return (
    <DockPanel
      panelId="history"
      title="History"
      className="kor-history"
      aria-label="History panel"
      actions={actions}
      onKeyDown={onKeyDown}
    >
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys must still scroll the inert cards */}
      <div className={rightStackClasses.body} tabIndex={isLocked ? 0 : undefined}>
        {visible.length === 0 && (
          <p className={rightStackClasses.empty}>
            {isEmpty
              ? "No history yet. Every modelling step appears here and stays editable."
              : `No steps for ${subject}`}
          </p>
        )}
        {!isEmpty && (
          <StepList visible={visible} expanded={expanded} isLocked={isLocked} onToggleExpanded={toggleExpanded} />
        )}
      </div>
    </DockPanel>
  );
}
