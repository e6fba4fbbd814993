import type { KeyboardEvent, MouseEvent } from "react";

import { wrappedMove } from "#interface/kit/focus.ts";
import { isBarePress, shortcutKeyFromEvent } from "#store/commands/key-strings.ts";

import { uiStore } from "../ui-store.ts";

export type Modifiers = Pick<MouseEvent, "ctrlKey" | "metaKey" | "shiftKey">;

/** From the anchor to the row, both included; null when the anchor isn't among the rows. */
export function rowsBetween<Key>(rows: readonly Key[], anchor: Key | null, row: Key): readonly Key[] | null {
  const [from, to] = [anchor === null ? -1 : rows.indexOf(anchor), rows.indexOf(row)];
  return from < 0 || to < 0 ? null : rows.slice(Math.min(from, to), Math.max(from, to) + 1);
}

/** A key that a panel took reaches no command. */
export function consumeKey(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

export const isSelectAllKey = (event: KeyboardEvent): boolean =>
  shortcutKeyFromEvent(event) === "Ctrl+A" && !(event.target instanceof HTMLInputElement);

export const rowsIn = (list: Element | null): HTMLElement[] => [
  ...(list?.querySelectorAll<HTMLElement>("[data-row-key]") ?? []),
];

export const rowIn = (list: Element | null, key: string): HTMLElement | undefined =>
  rowsIn(list).find(({ dataset }) => dataset.rowKey === key);

/** A long list is one stop of Tab; Up, Down, Home and End lead through its rows. */
export function moveRowFocus(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget } = event;
  if (!isBarePress(event) || !(target instanceof HTMLElement) || target.dataset.rowKey === undefined) return;
  const rows = rowsIn(currentTarget);
  const to = wrappedMove(key, rows.indexOf(target), rows.length);
  if (to === undefined) return;
  consumeKey(event);
  rows[to]?.focus();
}

/** The commands for the selection, at the pointer. */
export function openSelectionMenuAt(event: MouseEvent): void {
  event.preventDefault();
  uiStore.getState().setSelectionMenu({ x: event.clientX, y: event.clientY });
}
