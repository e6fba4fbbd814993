/*
 * Shows the values of the handles as chips over the view, and turns one into a field when it is
 * clicked or a number is typed. The labels come from the document state and the section, and are
 * then placed in pixels clear of the panels where there is room. Which field is open is local
 * state, while the store's numeric editing phase keeps further digits from opening another; the
 * two have to begin and end together.
 */
import { useMemo, useState, type ReactNode } from "react";

import { useWindowKeys } from "#interface/kit/use-window-keys.ts";
import { isBarePress } from "#store/commands/key-strings.ts";
import { documentStore } from "#store/document/document-store.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { finishPickSession } from "#store/picking/pick-session-finisher.ts";
import { isReadyForSize } from "#store/picking/pick-session.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { isPickTool } from "#store/tools/active-tool.ts";
import { useSelected } from "#store/use-selected.ts";
import { viewLabels } from "#view/handles/view-labels.ts";
import { activeToolView } from "#view/scene/document-scene.ts";

import { useLayoutChangeTick } from "../use-layout-change-tick.ts";
import type { ViewSession } from "../view-session.ts";

import { panelObstacleBoxes } from "./panel-obstacles.ts";
import { placedLabels } from "./placed-labels.ts";
import { useRoomBelowCard } from "./use-room-below-card.ts";
import { ValueChip, ValueField } from "./value-chip.tsx";

/** The value that is being typed; `typed` is the key that opened it. */
interface OpenField {
  readonly key: string;
  /**
   * Null after a click, when no key has been typed yet.
   */
  readonly typed: string | null;
}

/** The values of the handles, beside them; a number goes to the one that has the focus, else to the first. */
export function HandleLabels({ session }: { readonly session: ViewSession }): ReactNode {
  // Only the subscription matters, not the result: a new count renders the labels again, so that
  // they are projected afresh.
  useSelected(session.frames, ({ count }) => count);
  const state = useSelected(documentStore, (current) => current);
  const lengthUnit = useSelected(preferencesStore, ({ units }) => units);
  const byTouch = useSelected(inputEnvironmentStore, ({ tablet }) => tablet);
  const { section } = session.scene();
  const labels = useMemo(() => viewLabels(state, section), [state, section]);
  useRoomBelowCard(session, state, labels);
  useLayoutChangeTick(session.element, labels.length > 0 || state.activeTool !== null);
  // Holds a key and not a label, because labels are made anew whenever the state changes. Clearing
  // it during render makes React start over before anything is shown, and the condition is then
  // false, so this cannot loop.
  const [open, setOpen] = useState<OpenField | null>(null);
  // Its tool has ended meanwhile.
  if (open && !labels.some(({ key }) => key === open.key)) setOpen(null);

  const edit = (field: OpenField): void => {
    setOpen(field);
    state.beginNumericEditing();
  };
  useWindowKeys((event) => {
    if (!beginsNumber(event)) return;
    // Read from the store and not from the render, as the tool may have changed since.
    const { activeTool } = documentStore.getState();
    const endsPicking = isPickTool(activeTool) && isReadyForSize(activeTool);
    if (endsPicking) finishPickSession(documentStore.getState());
    // Finishing the picks can start another tool, and the labels of this render would still be
    // those of the old one.
    const current = endsPicking ? viewLabels(documentStore.getState(), section) : labels;
    const focused = event.target instanceof HTMLElement ? event.target.dataset.labelKey : undefined;
    const label = current.find(({ key }) => key === focused) ?? current.find(({ takesTyping }) => takesTyping);
    if (!label || !startsValue(event)) return;
    // The key comes into the field through `typed`; its default action could enter it a second
    // time.
    event.preventDefault();
    edit({ key: label.key, typed: event.key });
  });

  const { size, project } = { size: session.picture.size, project: session.project };
  // Measuring panels makes the browser work out the layout, so it is skipped when there is nothing
  // to place.
  const covered = labels.length > 0 ? panelObstacleBoxes(session.element) : [];
  return placedLabels(labels, { size, project, lengthUnit, byTouch, covered }).map(({ label, x, y, movedFrom }) =>
    open?.key === label.key ? (
      <ValueField
        key={label.key}
        {...{ label, x, y, lengthUnit }}
        typed={open.typed}
        onClose={() => {
          // Both must end: while the phase lasts, startsValue turns down every further digit.
          setOpen(null);
          documentStore.getState().endNumericEditing();
        }}
      />
    ) : (
      <ValueChip
        key={label.key}
        {...{ label, x, y, movedFrom, lengthUnit }}
        onEdit={() => edit({ key: label.key, typed: null })}
      />
    ),
  );
}

const TAKES_KEYS = "input, textarea, select, [contenteditable]";

function beginsNumber(event: KeyboardEvent): boolean {
  const { key, target, defaultPrevented } = event;
  if (defaultPrevented || !isBarePress(event) || !/^[-.\d]$/u.test(key)) return false;
  // `closest` also finds an editable element around the target. A focused chip is a button, so its
  // digits still pass.
  return !(target instanceof Element && target.closest(TAKES_KEYS));
}

/** Whether the running tool takes the number that the key begins. */
function startsValue({ key }: KeyboardEvent): boolean {
  const state = documentStore.getState();
  const { typedValue } = activeToolView(state);
  if (!typedValue || state.activeTool?.phase === "numericEditing") return false;
  // A minus opens a field only where the value may be negative; digits and the point always may.
  return key !== "-" || typedValue.negative;
}
