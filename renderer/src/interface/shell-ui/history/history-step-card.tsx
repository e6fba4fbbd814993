/*
 * Draws one step of the History as a card: a title row to click, drag, rename and press keys on, a
 * menu, then any error or warning and, when open, the parameters. Selection, expansion and the Tab
 * stop are held by the list and come in as props; only whether the name is being edited is kept
 * here. Clicks and Enter or Space go up through onSelect and deletions through onDelete, since the
 * list must move the anchor or the focus with them. Suppressing, renaming and the right click's
 * selection go straight to the document store.
 */
import ChevronDown from "lucide-react/icons/chevron-down";
import ChevronRight from "lucide-react/icons/chevron-right";
import { createElement, memo, useState, type KeyboardEvent, type MouseEvent, type ReactNode } from "react";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { OptionsMenu } from "#interface/kit/menus/options-menu.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { featureKindIcon } from "#interface/ui-modules/built-in-icons.ts";
import { documentStore } from "#store/document/document-store.ts";

import { consumeKey, openSelectionMenuAt, rowsIn, type Modifiers } from "../dock/row-keys.ts";
import { RowName } from "../dock/row-name.tsx";

import { dragStep } from "./history-drag.ts";
import { cardActionTargets, openStep, stepItem, toggleSuppressed } from "./step-actions.ts";
import { StepError } from "./step-error.tsx";
import { StepMenuItems } from "./step-menu-items.tsx";
import { StepParameters } from "./step-parameters.tsx";

interface HistoryStepCardProps {
  readonly feature: FeatureRecord;
  /**
   * Counted among all steps, also those that the filter hides, because it is written to
   * data-drop-index.
   */
  readonly index: number;
  readonly selected: boolean;
  readonly expanded: boolean;
  readonly rolledBack: boolean;
  /** The one that Tab reaches. */
  readonly current: boolean;
  readonly error: string | undefined;
  /**
   * Shown only while there is no error.
   */
  readonly warning: string | undefined;
  readonly drop: "before" | "after" | undefined;
  readonly onSelect: (id: string, modifiers: Modifiers) => void;
  readonly onFocus: (id: string) => void;
  /**
   * The second argument is the step where the list starts to look for the next one to focus.
   */
  readonly onDelete: (ids: readonly string[], at: string) => void;
}

/** Enter leaves a field, and Tab would start again at the top of the window. */
function keepFocusAfterEnter({ key, target, currentTarget }: KeyboardEvent): void {
  if (key !== "Enter" || !(target instanceof HTMLInputElement)) return;
  // A frame later the field has had its chance to close. React clears currentTarget once the
  // handler is done, so it is taken out of the event beforehand.
  requestAnimationFrame(() => {
    // Focus on the body means that the field is gone and nothing else took over. If another
    // element has the focus by now, it keeps it.
    if (document.activeElement === document.body) rowsIn(currentTarget)[0]?.focus({ preventScroll: true });
  });
}

export const HistoryStepCard = memo(function HistoryStepCard(props: HistoryStepCardProps): ReactNode {
  const { feature, selected, expanded, rolledBack, error, warning, onSelect, onDelete } = props;
  const { id, name, kind, suppressed } = feature;
  const [renaming, setRenaming] = useState(false);
  // The title and the menu button share this value, so Tab skips both on every card but the
  // current one.
  const tabIndex = props.current ? 0 : -1;

  // Reads the store at the key press, because the card doesn't subscribe to the selection and
  // would otherwise act on an old one.
  const onKeyDown = (event: KeyboardEvent): void => {
    const { key, shiftKey } = event;
    const state = documentStore.getState();
    if (key === "Delete" || key === "Backspace") {
      if (shiftKey) onDelete(cardActionTargets(state, id), id);
      else toggleSuppressed(state, cardActionTargets(state, id));
    } else if (key === "Enter" || key === " ") onSelect(id, event);
    else if (key === "F2") setRenaming(true);
    else return;
    // Reached only for keys handled above. The others return first and stay free for handlers
    // further out.
    consumeKey(event);
  };

  // A double click on a step other than a sketch leaves it open either way. A closed card goes
  // open, closed, and is opened again here; an open one goes closed, open, and is left alone. With
  // a modifier the clicks only changed the selection, so nothing is opened. For a sketch the two
  // clicks cancel out and the sketch itself opens.
  const onDoubleClick = (event: MouseEvent): void => {
    if (kind === "sketch") openStep(feature);
    // Its first click has opened the card, and its second closed it again.
    else if (!expanded && !event.ctrlKey && !event.metaKey && !event.shiftKey) onSelect(id, event);
  };

  return (
    <div
      className="kor-step"
      data-drop-index={props.index}
      data-drop={props.drop}
      data-expanded={expanded || undefined}
      data-failing={error === undefined ? undefined : ""}
      data-rolled-back={rolledBack || undefined}
      data-suppressed={suppressed || undefined}
      onFocus={() => props.onFocus(id)}
      onKeyDownCapture={keepFocusAfterEnter}
    >
      <div
        className={rightStackClasses.row}
        data-selected={selected || undefined}
        data-dimmed={suppressed || rolledBack}
      >
        <Tooltip
          content={rolledBack && "Rolled back: not part of the model until you roll forward"}
          side="left"
          contents
        >
          {/* oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- a button may not hold the name's field */}
          <div
            className="kor-step-title"
            role={renaming ? "group" : "button"}
            aria-label={suppressed ? `${name} (suppressed)` : name}
            aria-expanded={renaming ? undefined : expanded}
            aria-pressed={renaming ? undefined : selected}
            tabIndex={renaming ? -1 : tabIndex}
            data-row-key={id}
            draggable={!renaming}
            onDragStart={(event) => dragStep(event, id)}
            onClick={(event) => onSelect(id, event)}
            onDoubleClick={onDoubleClick}
            onContextMenu={(event) => {
              // While renaming, the event is left alone, so the field keeps its own context menu.
              if (renaming) return;
              // Selects through the store and not through onSelect, which would also fold or
              // unfold the card.
              documentStore.getState().select(stepItem(id));
              openSelectionMenuAt(event);
            }}
            onKeyDown={onKeyDown}
          >
            {expanded ? <ChevronDown size={14} /> : <ChevronRight size={14} />}
            {createElement(featureKindIcon(kind), { size: 15 })}
            <RowName
              name={name}
              renaming={renaming}
              onRename={(given) => documentStore.getState().renameFeature(id, given)}
              onClose={() => setRenaming(false)}
            />
          </div>
        </Tooltip>
        <OptionsMenu label={`${name} options`} className={rightStackClasses.rowAction} tabIndex={tabIndex}>
          <StepMenuItems step={feature} onRename={() => setRenaming(true)} onDelete={() => onDelete([id], id)} />
        </OptionsMenu>
      </div>
      {error !== undefined && <StepError step={feature} error={error} />}
      {error === undefined && warning !== undefined && <Callout tone="warning">{warning}</Callout>}
      {expanded && <StepParameters feature={feature} />}
    </div>
  );
});
