/*
 * Offers names for the word at the caret in a text that the caller owns. Each render derives the
 * word, the candidates and whether the list is open from the text, the caret and the chosen index,
 * so no separate open flag can fall out of step. Typing sets the index to 0 and so allows the
 * list; inserting, Escape and leaving the field set it back to null.
 */
import {
  useId,
  useImperativeHandle,
  useRef,
  useState,
  type ComponentProps,
  type KeyboardEvent,
  type ReactNode,
} from "react";
import { flushSync } from "react-dom";

import { ListBox, ListBoxOption } from "../choices/list-box.tsx";
import { wrappedMove } from "../focus.ts";
import { useEscapeHandler } from "../layers/escape-chain.ts";

import { PLAIN_INPUT } from "./field.tsx";
import { nameAtCaret, rankNameSuggestions, type NameSuggestion } from "./name-suggestions.ts";

interface SuggestingInputProps extends ComponentProps<"input"> {
  readonly value: string;
  readonly onValueChange: (text: string) => void;
  readonly suggestions: readonly NameSuggestion[];
}

/** A bare input, for a `FieldFrame`, that offers the names which fit what is typed at the caret. */
export function SuggestingInput({ value, onValueChange, suggestions, ref, ...input }: SuggestingInputProps): ReactNode {
  const field = useRef<HTMLInputElement>(null);
  // The component needs the element for the caret and as the list's anchor, so the caller's ref is
  // served from the inner one.
  useImperativeHandle<HTMLInputElement | null, HTMLInputElement | null>(ref, () => field.current);
  const listId = useId();
  const [caret, setCaret] = useState(value.length);
  /** Null until something is typed. */
  const [chosen, setChosen] = useState<number | null>(null);
  // With nothing chosen no name is looked up, so moving the caret through existing text opens no
  // list.
  const name = chosen === null ? undefined : nameAtCaret(value, caret);
  const candidates = name ? rankNameSuggestions(name.prefix, suggestions) : [];
  const isOpen = candidates.length > 0;
  // The list can shrink under the index: with 5 chosen and 3 candidates left, the last one, 2, is
  // active. The -1 of an empty list goes unused, as the list is closed then.
  const active = Math.min(chosen ?? 0, candidates.length - 1);
  // Before the field's own revert.
  useEscapeHandler("fieldRevert", () => setChosen(null), { active: isOpen, order: 100 });

  const insert = (candidate: NameSuggestion | undefined): void => {
    if (!name || !candidate) return;
    // The new text must be in the input before the caret is placed; otherwise the position would
    // be set in the old text, and writing the new one could move it.
    flushSync(() => {
      setChosen(null);
      onValueChange(value.slice(0, name.start) + candidate.name + value.slice(name.end));
    });
    // In "2*wid+1" with the caret after "wid", start is 2 and end is 5. Choosing "width" gives
    // "2*width+1" with the caret at 2 + 5 = 7.
    const after = name.start + candidate.name.length;
    field.current?.setSelectionRange(after, after);
  };
  const takeKey = (event: KeyboardEvent<HTMLInputElement>): void => {
    // While an input method composes, Enter and the arrows belong to it. With the list closed, all
    // keys go to the caller's handler.
    const isOwn =
      isOpen && !event.nativeEvent.isComposing && ["ArrowDown", "ArrowUp", "Enter", "Tab"].includes(event.key);
    if (!isOwn) return input.onKeyDown?.(event);
    event.preventDefault();
    // Enter must only take the name here, not also commit the field or act on something around it.
    event.stopPropagation();
    // A key that wrappedMove gives no target for inserts the active name instead of moving.
    const to = wrappedMove(event.key, active, candidates.length);
    if (to === undefined) insert(candidates[active]);
    else setChosen(to);
  };
  return (
    <>
      <input
        {...PLAIN_INPUT}
        data-ov-keypad="expression"
        {...input}
        ref={field}
        value={value}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={isOpen ? `${listId}-${active}` : undefined}
        onChange={({ currentTarget }) => {
          // The caret is read along with the new text, so that the next render looks up the word
          // at the right place.
          setCaret(currentTarget.selectionStart ?? currentTarget.value.length);
          setChosen(0);
          onValueChange(currentTarget.value);
        }}
        onSelect={({ currentTarget }) => setCaret(currentTarget.selectionStart ?? 0)}
        onKeyDown={takeKey}
        onBlur={(event) => {
          setChosen(null);
          input.onBlur?.(event);
        }}
      />
      {isOpen && (
        <ListBox id={listId} label="Suggestions" anchor={field} activeIndex={active} gap={2}>
          {candidates.map((candidate, index) => (
            <ListBoxOption
              key={candidate.name}
              id={`${listId}-${index}`}
              isActive={index === active}
              onPointerMove={() => setChosen(index)}
              onClick={() => insert(candidate)}
            >
              <span className="ov-truncate">{candidate.name}</span>
              <span className="ov-menu-detail">{candidate.detail}</span>
            </ListBoxOption>
          ))}
        </ListBox>
      )}
    </>
  );
}
