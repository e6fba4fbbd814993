/*
 * Remembers a text selection as row ids and character counts instead of nodes, so that it can be
 * set again on new elements. A selection that selectionPlace finds in rows is captured as two
 * points; keepSelection drops it once either row has left the layout, and restoreTextSelection
 * walks the text nodes back to both points.
 */
import type { RowLayout } from "./row-layout.ts";

interface TextPoint {
  readonly rowId: string;
  /** In characters of the row's text. */
  readonly offset: number;
}

/** A selection that outlives the elements of its rows. */
export interface TimelineSelection {
  /** Where the user began. */
  readonly start: TextPoint;
  readonly end: TextPoint;
}

const ROW = "[data-agent-row-id]";

export const keepSelection = (
  selection: TimelineSelection | null,
  { indexById }: RowLayout,
): TimelineSelection | null =>
  selection && indexById.has(selection.start.rowId) && indexById.has(selection.end.rowId) ? selection : null;

function rowAround(list: Element, node: Node | null): HTMLElement | null {
  const element = node instanceof Element ? node : node?.parentElement;
  // A selection usually ends in a text node, which has no closest of its own, hence the parent. A
  // row outside this list doesn't count.
  const row = element?.closest<HTMLElement>(ROW) ?? null;
  return row && list.contains(row) ? row : null;
}

function pointIn(list: Element, node: Node | null, offset: number): TextPoint | null {
  const row = rowAround(list, node);
  if (!row || !node) return null;
  const before = document.createRange();
  before.selectNodeContents(row);
  // The range runs from the row's start to the point, so its text length is the offset: two
  // characters into "world" after "Hello " gives 8.
  before.setEnd(node, offset);
  return { rowId: row.dataset.agentRowId ?? "", offset: before.toString().length };
}

export function captureTextSelection(list: Element): TimelineSelection | null {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed) return null;
  const start = pointIn(list, selection.anchorNode, selection.anchorOffset);
  const end = pointIn(list, selection.focusNode, selection.focusOffset);
  return start && end && { start, end };
}

/** Where the text selection is now: in rows, beside them since their elements are gone, or somewhere else. */
export function selectionPlace(list: Element): "rows" | "lost" | "elsewhere" {
  const { anchorNode = null, focusNode = null } = document.getSelection() ?? {};
  if (!list.contains(anchorNode) && !list.contains(focusNode)) return "elsewhere";
  return rowAround(list, anchorNode) && rowAround(list, focusNode) ? "rows" : "lost";
}

function positionOf(list: Element, { rowId, offset }: TextPoint): readonly [node: Node, offset: number] | null {
  const row = list.querySelector(`[data-agent-row-id="${CSS.escape(rowId)}"]`);
  if (!row) return null;
  const texts = document.createTreeWalker(row, NodeFilter.SHOW_TEXT);
  let left = offset;
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const length = node.nodeValue?.length ?? 0;
    // For offset 8, "Hello " takes 6 and leaves 2 in "world". An offset of exactly 6 stays at the
    // end of "Hello ".
    if (left <= length) return [node, left];
    left -= length;
  }
  return null;
}

/** Answers whether both ends are there to be selected. */
export function restoreTextSelection(list: Element, { start, end }: TimelineSelection): boolean {
  const [from, to] = [positionOf(list, start), positionOf(list, end)];
  const selection = document.getSelection();
  if (!from || !to || !selection) return false;
  // Setting a selection that already stands would disturb it after each render for nothing.
  const isThere = selection.anchorNode === from[0] && selection.anchorOffset === from[1];
  if (isThere && selection.focusNode === to[0] && selection.focusOffset === to[1]) return true;
  selection.setBaseAndExtent(...from, ...to);
  return true;
}
