/*
 * Lists the offered commands with the keys they now have and lets each be recorded anew, cleared
 * or reset. The overrides live in the preferences store; the editor itself holds just the filter,
 * the command being recorded, the row last visited and the last refusal. A press on a row's key
 * button starts recording, the window key handler turns the next usable press into a key string,
 * and bind checks it and writes it to the store, which renders the rows again. Recording also ends
 * on Escape, on loss of focus and on a second press of the button.
 */
import Search from "lucide-react/icons/search";
import { useState, type KeyboardEvent, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { wrappedMove } from "#interface/kit/focus.ts";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { useWindowKeys } from "#interface/kit/use-window-keys.ts";
import { isOffered } from "#interface/ui-modules/offered-commands.ts";
import { commandList, commandShortcut } from "#store/commands/command-registry.ts";
import { scoreCommandText } from "#store/commands/command-search.ts";
import { shortcutKeyFromEvent } from "#store/commands/key-strings.ts";
import type { ListedCommand } from "#store/commands/listed-command.ts";
import { effectiveShortcut, validateShortcut, type ShortcutOverrides } from "#store/commands/shortcuts.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import "./shortcuts.css";

const store = (overrides: ShortcutOverrides): void => preferencesStore.getState().setPreference("shortcuts", overrides);

/**
 * A row holds up to three buttons, and this class tells the one that shows the key from Reset and
 * Clear, so renaming it breaks the focus moves.
 */
const keyButtonOf = (row: Element | null | undefined) => row?.querySelector<HTMLElement>(".kor-shortcut-key");

/** The list is one Tab stop: up and down lead to the key of another command, left and right along a row. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const { key, currentTarget: list } = event;
  const rows = [...list.children];
  const at = rows.findIndex((row) => row.contains(document.activeElement));
  const buttons = [...(rows[at]?.querySelectorAll("button") ?? [])];
  const column = buttons.findIndex((button) => button === document.activeElement);
  // Sideways does not wrap: with Reset, Clear and the key in a row, left leads from column 2 to 1,
  // and from column 0 to index -1, which is no button. Up and down go through wrappedMove, and
  // where that gives no row the -1 again finds nothing.
  const next =
    key === "ArrowLeft" || key === "ArrowRight"
      ? buttons[column + (key === "ArrowLeft" ? -1 : 1)]
      : keyButtonOf(rows[wrappedMove(key, at, rows.length) ?? -1]);
  // A key that leads nowhere keeps its default action.
  if (!next) return;
  event.preventDefault();
  next.focus();
}

export function ShortcutEditor(): ReactNode {
  const overrides = useSelected(preferencesStore, (preferences) => preferences.shortcuts);
  const [filter, setFilter] = useState("");
  const [recording, setRecording] = useState<string | null>(null);
  // An id rather than a position, so that filtering the list does not shift it to another command.
  const [visited, setVisited] = useState<string | null>(null);
  const [problem, setProblem] = useState<{ readonly id: string; readonly text: string } | null>(null);
  // Starting and ending a recording both drop the last refusal, so a message never outlives the
  // attempt it belongs to.
  const record = (id: string | null): void => {
    setRecording(id);
    setProblem(null);
  };

  /** Without a key the command gets its own back, which another may have taken meanwhile. */
  const bind = (id: string, chosen?: string): void => {
    const { [id]: _former, ...others } = overrides;
    // Only an absent key falls back to the command's own; whatever text Clear passes is kept by
    // the ?? operator. An empty or missing key is not validated.
    const key = chosen ?? commandShortcut(id);
    const verdict = key ? validateShortcut(id, key, overrides) : null;
    // On a reset the command's own key is accepted even if the validation refuses it, as long as
    // no other command has that key in effect.
    const isFreeDefault =
      chosen === undefined &&
      !commandList.some((other) => other.id !== id && effectiveShortcut(other, overrides) === key);
    // Nothing is stored and the recording is not ended, so another key can be tried at once.
    if (verdict?.ok === false && !isFreeDefault) return setProblem({ id, text: verdict.reason });
    // The overrides hold differences alone: choosing the command's own key removes its entry. The
    // row's changed mark and the count at "Reset all" rely on this.
    store(key === undefined || key === commandShortcut(id) ? others : { ...others, [id]: key });
    record(null);
  };
  useWindowKeys(
    (event) => {
      // While recording, the press must not reach the handlers behind this one, or the combination
      // would also run the command it belongs to now. An event that yields no key string is
      // swallowed too, and the recording waits on.
      event.preventDefault();
      event.stopImmediatePropagation();
      const key = shortcutKeyFromEvent(event);
      if (recording !== null && key !== null) bind(recording, key);
    },
    { active: recording !== null, first: true },
  );
  useEscapeHandler("fieldRevert", () => record(null), { active: recording !== null, order: 200 });

  // Labels are matched by score, keys only as a whole: "ctrl+f" finds the command on Ctrl+F, while
  // "ctrl" finds none by its key.
  const sought = filter.trim().toLowerCase();
  const listed = commandList
    .filter(isOffered)
    .filter(
      (command) =>
        sought === "" ||
        scoreCommandText(sought, command.label) !== null ||
        effectiveShortcut(command, overrides)?.toLowerCase() === sought,
    );
  // When the filter hides the visited row the first one takes over, so a list that is not empty
  // can still be reached by Tab.
  const tabStop = listed.find(({ id }) => id === visited) ?? listed[0];
  const changes = Object.keys(overrides).length;
  return (
    <div className="kor-shortcut-editor">
      <div className="kor-shortcut-row">
        <TextField
          className="ov-spacer"
          icon={<Search size={14} />}
          aria-label="Find a command"
          placeholder="Find a command…"
          value={filter}
          onChange={({ target }) => setFilter(target.value)}
        />
        <Button variant="quiet" disabled={changes === 0} onClick={() => store({})}>
          {changes === 0 ? "Reset all" : `Reset all (${changes})`}
        </Button>
      </div>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the keys come from its buttons */}
      <ul onKeyDown={moveFocus}>
        {listed.map((command) => {
          const { id } = command;
          return (
            <ShortcutRow
              key={id}
              {...{ command, overrides }}
              isRecording={recording === id}
              isTabStop={command === tabStop}
              problem={problem?.id === id ? problem.text : null}
              onFocus={() => setVisited(id)}
              onRecord={(isOn) => record(isOn ? id : null)}
              onBind={(chosen) => bind(id, chosen)}
            />
          );
        })}
      </ul>
    </div>
  );
}

interface ShortcutRowProps {
  readonly command: ListedCommand;
  readonly overrides: ShortcutOverrides;
  readonly isRecording: boolean;
  readonly isTabStop: boolean;
  readonly problem: string | null;
  readonly onFocus: () => void;
  readonly onRecord: (isOn: boolean) => void;
  /** Without a key the command gets its own back. */
  readonly onBind: (key?: string) => void;
}

function ShortcutRow(props: ShortcutRowProps): ReactNode {
  const { command, overrides, isRecording, isTabStop, problem, onFocus, onRecord, onBind } = props;
  const { id, label, shortcutScope } = command;
  const key = effectiveShortcut(command, overrides);
  // The presence of the entry counts, not its value, so a cleared shortcut shows as changed as
  // well.
  const isChanged = id in overrides;
  /** The button goes once it has done its work, and would take the focus with it. */
  const rowButton = (text: string, chosen?: string): ReactNode => (
    <Button
      variant="quiet"
      size="small"
      tabIndex={-1}
      onClick={({ currentTarget }) => {
        // Focusing the key button also reports this row as visited, so the Tab stop follows.
        keyButtonOf(currentTarget.parentElement)?.focus();
        onBind(chosen);
      }}
    >
      {text}
    </Button>
  );
  return (
    <li className="kor-shortcut-row">
      <span className="ov-truncate ov-spacer">
        {label}
        {shortcutScope === "sketch" && " · in sketches"}
      </span>
      {isChanged && rowButton("Reset")}
      {key !== undefined && rowButton("Clear", "")}
      <Button
        size="small"
        className="kor-shortcut-key"
        aria-label={`Shortcut for ${label}: ${key ?? "none"}. Press to change.`}
        pressed={isRecording}
        tabIndex={isTabStop ? 0 : -1}
        onFocus={onFocus}
        // Otherwise what is typed elsewhere would become the shortcut.
        onBlur={() => isRecording && onRecord(false)}
        data-changed={isChanged || undefined}
        onClick={() => onRecord(!isRecording)}
      >
        {isRecording ? "Press keys… (Esc)" : (key ?? "—")}
      </Button>
      {problem !== null && (
        <span className="ov-error-text" role="alert">
          {problem}
        </span>
      )}
    </li>
  );
}
