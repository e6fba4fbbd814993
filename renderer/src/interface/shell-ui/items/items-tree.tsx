/*
 * Draws the shown rows as an ARIA tree and turns clicks, keys and drags on them into selection and
 * filing. Item rows report back through select and startDrag, while drops are handled once on the
 * container, which finds the folder from the data attributes around the event's target. The
 * selection itself stays in documentStore; only the range anchor, the focused row and the drop
 * target are kept here.
 */
import { useEffect, useRef, useState, type DragEvent, type KeyboardEvent, type ReactNode } from "react";

import type { ItemKey } from "#foundation/model/items/item-keys.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { consumeKey, isSelectAllKey, moveRowFocus, rowIn, rowsBetween, type Modifiers } from "../dock/row-keys.ts";
import { useStableCallback } from "../dock/use-stable-callback.ts";

import { FolderRow } from "./folder-row.tsx";
import { routeItemClickToTool, selectEntries } from "./item-actions.ts";
import { ItemRow } from "./item-row.tsx";
import { carriesItems, dragItems, droppedKeys, fileItems } from "./items-drag.ts";
import { selectedRowKeys, type ItemsEntry } from "./items-entries.ts";
import type { ShownRow } from "./shown-rows.ts";
import { useItemVisibility } from "./use-item-visibility.ts";

interface ItemsTreeProps {
  /** Also those that the filter hides. */
  readonly entries: readonly ItemsEntry[];
  readonly rows: readonly ShownRow[];
  readonly revealed: { readonly key: ItemKey } | null;
  readonly renamingKey: ItemKey | null;
  readonly onRenaming: (key: ItemKey | null) => void;
}

const closestData = (target: EventTarget, selector: string): DOMStringMap | undefined =>
  target instanceof Element ? target.closest<HTMLElement>(selector)?.dataset : undefined;

/** The folder under the pointer; null is the top. */
const folderAt = ({ target }: DragEvent): string | null => closestData(target, "[data-folder-id]")?.folderId ?? null;

export function ItemsTree({ entries, rows, revealed, renamingKey, onRenaming }: ItemsTreeProps): ReactNode {
  const selected = selectedRowKeys(useSelected(documentStore, (state) => state.selection));
  // An id only when exactly one body is isolated, and otherwise false, which equals no entry's id.
  const isolatedId = useSelected(
    documentStore,
    ({ isolatedBodyIds }) => isolatedBodyIds?.length === 1 && isolatedBodyIds[0],
  );
  const { isVisible, consumed } = useItemVisibility();
  const tree = useRef<HTMLDivElement>(null);
  // The row from which Shift draws a range. It is a ref because moving it changes nothing on
  // screen.
  const anchor = useRef<ItemKey | null>(null);
  const [focused, setFocused] = useState<string>();
  // Undefined means that no drop is pending, null the top level, and a string the id of a folder,
  // so null and undefined must not be merged.
  const [dropTarget, setDropTarget] = useState<string | null>();

  useEffect(() => {
    if (revealed) rowIn(tree.current, revealed.key)?.scrollIntoView({ block: "nearest" });
  }, [revealed]);

  const shownEntries = (): readonly ItemsEntry[] => rows.flatMap((row) => ("entry" in row ? [row.entry] : []));

  const select = useStableCallback((entry: ItemsEntry, { shiftKey, ctrlKey, metaKey }: Modifiers) => {
    // A tool that takes the click ends the matter here: neither the selection nor the anchor
    // changes.
    if (routeItemClickToTool(entry)) return;
    // Looked up by key because entries are rebuilt as the model changes; an item that has gone
    // leaves no anchor.
    const from = entries.find(({ key }) => key === anchor.current) ?? null;
    const range = shiftKey && rowsBetween(shownEntries(), from, entry);
    // Without a range, Shift falls through to an ordinary click. After a range the anchor stays
    // where it was, so the next Shift click measures from the same row.
    if (range) {
      // The body that was clicked first is the one that tools change with the others.
      selectEntries(range[0] === from ? range : range.toReversed());
      return;
    }
    // A Ctrl or Cmd click moves the anchor too, even when it takes the row out of the selection.
    anchor.current = entry.key;
    documentStore.getState()[ctrlKey || metaKey ? "toggle" : "select"](entry.item);
  });
  // Dragging a selected row takes the whole selection along, in the order of entries and with
  // items that the filter hides. An unselected row goes alone and leaves the selection as it is.
  const startDrag = useStableCallback(({ key }: ItemsEntry, event: DragEvent) =>
    dragItems(
      event,
      selected.has(key) ? entries.map((entry) => entry.key).filter((other) => selected.has(other)) : [key],
    ),
  );
  const onKeyDown = (event: KeyboardEvent<HTMLElement>): void => {
    moveRowFocus(event);
    if (!isSelectAllKey(event)) return;
    consumeKey(event);
    // Only shown items, so what lies in collapsed folders or fails the filter stays unselected.
    selectEntries(shownEntries());
  };
  const onDragOver = (event: DragEvent): void => {
    if (!carriesItems(event)) return;
    // Browsers allow a drop only where dragover is cancelled, so the early return above is what
    // refuses foreign drags.
    event.preventDefault();
    setDropTarget(folderAt(event));
  };
  const onDrop = (event: DragEvent): void => {
    if (!carriesItems(event)) return;
    event.preventDefault();
    // A drop fires no dragleave, so the highlight has to be cleared here as well.
    setDropTarget(undefined);
    // Entries add the items that the filter or a collapsed folder hides, which a dragged selection
    // may hold; rows add the folders. The set merges the items found in both.
    const known = new Set([...entries, ...rows].map(({ key }) => key));
    fileItems(droppedKeys(event, [...known]), folderAt(event));
  };

  // Tab reaches a single row: the one last focused or, once that is no longer shown, the first.
  // Without this fallback the tree could lose its only tab stop.
  const currentKey = rows.find(({ key }) => key === focused)?.key ?? rows[0]?.key;
  return (
    <div
      ref={tree}
      className={`${rightStackClasses.body} kor-items-tree`}
      role="tree"
      aria-label="Items"
      aria-multiselectable
      tabIndex={-1}
      data-drop={dropTarget === null ? "into" : undefined}
      onFocus={({ target }) => setFocused(closestData(target, "[data-row-key]")?.rowKey ?? focused)}
      onKeyDown={onKeyDown}
      onDragOver={onDragOver}
      onDragLeave={() => setDropTarget(undefined)}
      onDrop={onDrop}
    >
      {rows.map((row) => {
        const { key, depth } = row;
        const state = {
          depth,
          current: key === currentKey,
          flashing: key === revealed?.key,
          renaming: key === renamingKey,
          onRenaming,
        };
        if ("folder" in row) {
          const { folder, contents } = row;
          // One visible item is enough. Since some() is false for an empty list, an empty folder
          // would otherwise count as hidden.
          const visible = contents.length === 0 || contents.some(isVisible);
          return (
            <FolderRow
              key={key}
              {...state}
              folder={folder}
              contents={contents}
              visible={visible}
              isDropTarget={dropTarget === folder.id}
            />
          );
        }
        const { entry } = row;
        return (
          <ItemRow
            key={key}
            {...state}
            entry={entry}
            visible={isVisible(entry)}
            selected={selected.has(key)}
            isolated={entry.id === isolatedId}
            consumed={entry.kind === "sketch" && consumed.has(entry.id)}
            onSelect={select}
            onDragStart={startDrag}
          />
        );
      })}
    </div>
  );
}
