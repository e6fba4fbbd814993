/*
 * Shows the command search while the UI store holds a `commandSearch` value, and removes it when
 * that becomes null. The typed text and the document state give the list of results; one row of it
 * is highlighted, by the arrow keys or the pointer. Enter and a click both end in `run`, which
 * closes the search before it starts the command. The keyboard focus stays in the text field
 * throughout, so the rows are announced through ids built from one shared list id and the row
 * number.
 */
import Search from "lucide-react/icons/search";
import { createElement, useId, useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode } from "react";

import { TextField } from "#interface/kit/fields/field.tsx";
import { useFocusReturn } from "#interface/kit/focus.ts";
import { KeyCaps } from "#interface/kit/key-caps.tsx";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { OverlayLayer } from "#interface/kit/layers/overlay-layer.tsx";
import { MenuHeading } from "#interface/kit/menus/menu.tsx";
import { commandIcon } from "#interface/ui-modules/built-in-icons.ts";
import { isOffered } from "#interface/ui-modules/offered-commands.ts";
import { searchCommands, type CommandSearchResult } from "#store/commands/command-search.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../ui-store.ts";

import "./command-search-dialog.css";

const close = (): void => uiStore.getState().setCommandSearch(null);

/**
 * Takes undefined as well, since Enter on an empty list has no result to hand over. A disabled
 * result leaves the search open, with its reason still in view. Closing comes first: done
 * afterwards, it would wipe a search that the command itself had just opened.
 */
function run(result: CommandSearchResult | undefined): void {
  if (!result?.enabled) return;
  close();
  runCommandIfEnabled(result.command.id);
}

/**
 * `OpenSearch` is mounted anew for each opening, so the text and the highlight of the last search
 * don't carry over.
 */
export function CommandSearchDialog(): ReactNode {
  const search = useSelected(uiStore, (state) => state.commandSearch);
  return search && <OpenSearch start={search.query} />;
}

function OpenSearch({ start }: { readonly start: string }): ReactNode {
  const [query, setQuery] = useState(start);
  // The row asked for, which may lie beyond the end once a document change shortens the list. Use
  // `highlight` for reading, as that is kept in range.
  const [wanted, setWanted] = useState(0);
  const state = useSelected(documentStore, (whole) => whole);
  const dialog = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  // Filtered before anything counts rows: the highlight, the row ids and Enter all index this
  // shorter list.
  const results = searchCommands(query, state).filter(({ command }) => isOffered(command));
  // With three results, row 3 becomes 2 and row -1 becomes 0. An empty list gives 0 too, where
  // `results[0]` is undefined.
  const within = (row: number): number => Math.max(0, Math.min(results.length - 1, row));
  const highlight = within(wanted);
  // New text gives a new ranking, so the highlight goes back to the first row.
  const type = (text: string): void => {
    setQuery(text);
    setWanted(0);
  };

  useFocusReturn(dialog);
  // Puts the caret behind the starting text, so that further typing continues it instead of going
  // in front.
  useLayoutEffect(() => {
    input.current?.focus();
    input.current?.setSelectionRange(start.length, start.length);
  }, [start]);
  useLayoutEffect(() => {
    document.getElementById(`${listId}-${highlight}`)?.scrollIntoView({ block: "nearest" });
  }, [listId, highlight]);
  // The first Escape empties the field, the next one closes the search. Spaces alone still count
  // as text here.
  useEscapeHandler("fieldRevert", () => (query === "" ? close() : type("")));

  const takeKey = (event: KeyboardEvent): void => {
    const { key } = event;
    // While an input method is composing, Enter and the arrows belong to it and must not run or
    // move anything.
    if (event.nativeEvent.isComposing || !["ArrowDown", "ArrowUp", "Enter", "Tab"].includes(key)) return;
    // Otherwise the arrows would move the caret and Tab would take the focus out of the field.
    event.preventDefault();
    // Steps start at the clamped `highlight`, not at `wanted`, so a press is never spent on rows
    // that no longer exist.
    if (key === "Enter") run(results[highlight]);
    else if (key !== "Tab") setWanted(within(highlight + (key === "ArrowDown" ? 1 : -1)));
  };
  return (
    <OverlayLayer>
      <div
        className="ov-dialog-layer kor-search-layer"
        role="none"
        onMouseDown={(event) => {
          // The focus stays in the field, wherever the press is.
          if (event.target !== input.current) event.preventDefault();
          // Presses inside the dialog bubble up to here with another target; just those on the
          // layer around it close.
          if (event.target === event.currentTarget) close();
        }}
      >
        <div
          ref={dialog}
          className="ov-surface ov-dialog kor-search"
          role="dialog"
          aria-modal
          aria-label="Command search"
        >
          <TextField
            ref={input}
            icon={<Search size={15} />}
            placeholder="Search commands…"
            aria-label="Search commands"
            role="combobox"
            aria-expanded
            aria-controls={listId}
            aria-activedescendant={results.length > 0 ? `${listId}-${highlight}` : undefined}
            value={query}
            onChange={({ target }) => type(target.value)}
            onKeyDown={takeKey}
          />
          {query.trim() === "" && state.recentCommandIds.length > 0 && <MenuHeading>Recent</MenuHeading>}
          {results.length === 0 && <p className="ov-hint">No matching commands</p>}
          <div id={listId} role="listbox" aria-label="Command results">
            {results.map((result, row) => (
              <ResultRow
                key={result.command.id}
                id={`${listId}-${row}`}
                result={result}
                isHighlighted={row === highlight}
                onPoint={() => setWanted(row)}
              />
            ))}
          </div>
        </div>
      </div>
    </OverlayLayer>
  );
}

interface ResultRowProps {
  readonly id: string;
  readonly result: CommandSearchResult;
  readonly isHighlighted: boolean;
  readonly onPoint: () => void;
}

/**
 * A disabled command is marked with `aria-disabled` alone, so its row can still be pointed at and
 * show its reason; `run` turns the click down.
 */
function ResultRow({ id, result, isHighlighted, onPoint }: ResultRowProps): ReactNode {
  const { command, enabled, reason } = result;
  return (
    <button
      type="button"
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={isHighlighted}
      aria-disabled={!enabled}
      onPointerMove={onPoint}
      onClick={() => run(result)}
    >
      {createElement(commandIcon(command), { size: 15 })}
      <span className="kor-search-label">{command.label}</span>
      <small>{command.group}</small>
      <small className="ov-truncate ov-spacer">{!enabled && reason}</small>
      {command.shortcut && <KeyCaps shortcut={command.shortcut} />}
    </button>
  );
}
