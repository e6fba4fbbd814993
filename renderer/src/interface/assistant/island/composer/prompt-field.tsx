/*
 * A textarea that offers skills and commands while the user types a token. The open list is not
 * stored: it follows on each render from the text, the caret, the text at which it was last
 * dismissed and the known skills. Keyboard and pointer move the same highlighted index, and both
 * end in one function that rewrites the prompt, places the caret and runs a command if one was
 * taken. Focus stays in the textarea while the list is browsed with the keys.
 */
import { useId, useRef, useState, type KeyboardEvent, type ReactNode, type RefObject } from "react";
import { flushSync } from "react-dom";

import { ListBox, ListBoxOption } from "#interface/kit/choices/list-box.tsx";
import { wrappedMove } from "#interface/kit/focus.ts";
import { useFreeTextEscape } from "#interface/kit/layers/escape-chain.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantSessionStore } from "../../conversations/session-store.ts";
import { composerTokenAt, type SessionMenuCommand } from "../../providers/composer-tokens.ts";
import { assistantActions } from "../../runtime/assistant-actions.ts";
import { builtInSkills } from "../../skills/built-in-skills.ts";
import { projectSkillStore } from "../../skills/project-skills.ts";
import { renamingStore } from "../header/renaming-store.ts";

import { completedPrompt, completionsOf, type Completion } from "./completions.ts";

interface PromptFieldProps {
  readonly value: string;
  /** The list of skills and commands opens above it. */
  readonly boxRef: RefObject<HTMLElement | null>;
  readonly onChange: (text: string) => void;
  readonly onSend: () => void;
}

/**
 * Counted in UTF-16 units, as string lengths are, which makes 65536. Longer input is cut at the
 * end.
 */
const MAX_PROMPT = 64 * 1024;

/**
 * Keyed by the command ids, so an id added to the type without an action here fails to compile.
 */
const COMMANDS: Readonly<Record<SessionMenuCommand["id"], () => void>> = {
  new: () => assistantActions.newSession(),
  // Without a conversation the field would open with the next one, and take what is typed after its first message.
  rename: () => renamingStore.setState({ renaming: assistantSessionStore.getState().activeId !== null }),
  skills: () => assistantActions.openSettings("skills"),
  settings: () => assistantActions.openSettings("general"),
};

export function PromptField({ value, boxRef, onChange, onSend }: PromptFieldProps): ReactNode {
  const field = useRef<HTMLTextAreaElement>(null);
  const listId = useId();
  const projectSkills = useSelected(projectSkillStore, ({ skills }) => skills);
  /** Null while the field hasn't the focus. */
  const [caret, setCaret] = useState<number | null>(null);
  // The text for which the list was closed. Moving the caret doesn't reopen it, but a change to
  // the text does.
  const [dismissedAt, setDismissedAt] = useState<string | null>(null);
  // The index counts only for the token it was chosen under; once the token changes, the highlight
  // returns to the first entry.
  const [chosen, setChosen] = useState({ token: "", index: 0 });

  const token = caret === null ? null : composerTokenAt(value, caret);
  const entries = token && value !== dismissedAt ? completionsOf(token, [...builtInSkills, ...projectSkills]) : [];
  const written = token ? token.kind + token.query : "";
  // The cap matters when the skills change under the same token: index 4 with two entries left
  // becomes 1. With no entries this can be -1, which is not used while the list is closed.
  const active = chosen.token === written ? Math.min(chosen.index, entries.length - 1) : 0;
  const isOpen = entries.length > 0;
  useFreeTextEscape(field, () => {
    if (isOpen) setDismissedAt(value);
  });

  const take = (completion: Completion | undefined): void => {
    if (!token || !completion) return;
    const { text, caret: after } = completedPrompt(value, token, completion);
    // The new text must be in the textarea before the selection is set. With an ordinary, later
    // update the caret would be placed in the old text and then moved when React writes the new
    // value.
    flushSync(() => {
      onChange(text);
      setChosen({ token: "", index: 0 });
      setCaret(after);
    });
    field.current?.setSelectionRange(after, after);
    // The command runs last, when its token is already gone from the prompt. Focus is returned to
    // the field just for a skill.
    if (completion.kind === "command") COMMANDS[completion.id]();
    else field.current?.focus();
  };
  const takeKey = (event: KeyboardEvent<HTMLTextAreaElement>): void => {
    // Typing is no shortcut.
    event.stopPropagation();
    const { key, shiftKey, ctrlKey, metaKey } = event;
    // While an input method is composing, Enter and the arrows belong to it, so confirming a
    // candidate must not take an entry or send.
    if (event.nativeEvent.isComposing) return;
    const isMove = isOpen && (key === "ArrowDown" || key === "ArrowUp");
    // With the list open, Ctrl+Enter also counts as taking, because that is tested before sending.
    // Shift+Enter is left to insert a line break.
    const isTake = isOpen && !shiftKey && (key === "Enter" || key === "Tab");
    const isSend = key === "Enter" && (ctrlKey || metaKey);
    // Leaving before the default is prevented keeps ordinary typing intact, and lets Tab move the
    // focus when the list is closed.
    if (!isMove && !isTake && !isSend) return;
    event.preventDefault();
    if (isMove) setChosen({ token: written, index: wrappedMove(key, active, entries.length) ?? active });
    else if (isTake) take(entries[active]);
    else onSend();
  };
  // The highlighted option is announced through its id, so the ids given to the options must keep
  // the same pattern as the one named on the textarea.
  return (
    <>
      <textarea
        ref={field}
        className="kor-chat-prompt"
        aria-label="Agent prompt"
        placeholder="Describe a part or a change — $ skills, / commands (Ctrl+Enter sends)"
        rows={2}
        value={value}
        aria-autocomplete="list"
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={isOpen ? `${listId}-${active}` : undefined}
        onChange={({ currentTarget }) => {
          // Stored together with the text, so that the token is looked up with a caret that fits
          // it.
          setCaret(currentTarget.selectionStart);
          onChange(currentTarget.value.slice(0, MAX_PROMPT));
        }}
        onSelect={({ currentTarget }) => setCaret(currentTarget.selectionStart)}
        onBlur={() => setCaret(null)}
        onKeyDown={takeKey}
        onKeyUp={keepToItself}
      />
      {isOpen && (
        <ListBox
          id={listId}
          label={token?.kind === "$" ? "Skills" : "Commands"}
          anchor={boxRef}
          activeIndex={active}
          side="top"
          gap={6}
        >
          <div className="ov-menu-heading" role="presentation">
            {token?.kind === "$" ? "Skills" : "Commands"}
          </div>
          {entries.map((entry, index) => (
            <ListBoxOption
              key={entry.token}
              id={`${listId}-${index}`}
              isActive={index === active}
              onPointerMove={() => setChosen({ token: written, index })}
              onClick={() => take(entry)}
            >
              <span className="kor-chat-token">{entry.token}</span>
              <span className="ov-menu-label ov-truncate">{entry.label}</span>
              {entry.kind === "skill" && entry.isProject && <span className="kor-chat-badge">Project</span>}
            </ListBoxOption>
          ))}
        </ListBox>
      )}
    </>
  );
}
