import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewportModeBoxSelect } from "#view/extensions/viewport-modes.ts";
import { rectangleBetween } from "#view/picking/screen-rectangle.ts";
import { selectionKey } from "#view/picking/selection-key.ts";
import { boxSelectionMode, mergeSelection, SELECTION_FILTERS, windowSelect } from "#view/picking/window-select.ts";

import type { DraggedBox } from "./view-actions.ts";
import type { ViewPort } from "./view-port.ts";

/** Opens the box, or draws it further. */
export function showBox(view: ViewPort, box: DraggedBox, byTouch: boolean): void {
  const filter = view.marks.getState().box?.filter ?? "all";
  view.marks.setState({ box: { ...box, filter, byTouch } });
}

export const closeBox = (view: ViewPort): void => view.marks.setState({ box: null });

/** Selects what the box says, unless what the user is doing has its own use for it. */
export function finishBox(view: ViewPort, additive: boolean, selectThrough: boolean): void {
  const { box } = view.marks.getState();
  closeBox(view);
  if (!box) return;
  const [from, to] = [view.toView(box.from), view.toView(box.to)];
  if (viewportModeBoxSelect({ x0: from[0], y0: from[1], x1: to[0], y1: to[1] }, additive)) return;
  const mode = boxSelectionMode(from[0], to[0]);
  const keysWithin = (...corners: Parameters<ViewPort["targetsWithin"]>): ReadonlySet<string> =>
    new Set(view.targetsWithin(...corners).map(selectionKey));
  // Taken once: a drawing in the box has a hundred thousand points.
  const seen = view.snapView();
  const found = windowSelect({
    rectangle: rectangleBetween(from, to),
    mode,
    filter: box.filter,
    bodies: view.visibleBodies(),
    sketches: view.scene().sketches,
    project: (point) => seen && projectToScreen(seen.matrix, point, seen.width, seen.height),
    visibleKeys: mode === "window" && !selectThrough ? keysWithin() : new Set(),
    touchedKeys: keysWithin([box.from, box.to]),
    selectThrough,
  });
  const state = documentStore.getState();
  state.setSelection(mergeSelection(state.selection, found, additive));
}

type Filter = (typeof SELECTION_FILTERS)[number];

/** Has the box select only things of one kind. */
export function chooseFilter(view: ViewPort, filter: Filter | undefined): void {
  const { box } = view.marks.getState();
  if (box && filter) view.marks.setState({ box: { ...box, filter: filter.id } });
}

/** What a key chooses while a box is drawn; undefined for all other keys. */
export function filterForKey(view: ViewPort, key: string, shift: boolean): Filter | undefined {
  if (key !== "Tab") return SELECTION_FILTERS.find((filter) => filter.key === key.toUpperCase());
  const at = SELECTION_FILTERS.findIndex(({ id }) => id === view.marks.getState().box?.filter);
  return SELECTION_FILTERS.at((at + (shift ? -1 : 1)) % SELECTION_FILTERS.length);
}
