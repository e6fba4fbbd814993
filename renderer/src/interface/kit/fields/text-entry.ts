import {
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
  type ChangeEvent,
  type FocusEvent,
  type KeyboardEvent,
} from "react";

import { useEscapeHandler } from "../layers/escape-chain.ts";
import { useCloseWithProject } from "../layers/use-close-with-project.ts";

import { consumeFieldReverted, markFieldReverted } from "./field-revert.ts";

interface TextEntryOptions {
  /** The committed value, as the field shows it. */
  readonly text: string;
  /** The text is rounded, and whoever types the same means exactly that. */
  readonly isRounded?: boolean;
  /** Gets only text that the user changed. Answers a sentence to refuse it. */
  readonly commit: (typed: string) => string | undefined;
  /** After Enter, unless the text was refused. By default the field is left. */
  readonly onEnter?: (input: HTMLInputElement, wasChanged: boolean) => void;
  readonly onType?: (typed: string) => void;
  readonly onRevert?: () => void;
  readonly commitOnBlur?: boolean;
  readonly selectOnFocus?: boolean;
}

export interface TextEntry {
  /** Why the text was refused. */
  readonly problem: string | undefined;
  /** Replaces the text as typing would. */
  readonly type: (typed: string) => void;
  /** To spread on the input. */
  readonly input: {
    readonly value: string;
    readonly "aria-invalid": true | undefined;
    readonly onChange: (event: ChangeEvent<HTMLInputElement>) => void;
    readonly onFocus: (event: FocusEvent<HTMLInputElement>) => void;
    readonly onBlur: (event: FocusEvent<HTMLInputElement>) => void;
    readonly onKeyDown: (event: KeyboardEvent<HTMLInputElement>) => void;
  };
}

interface Draft {
  readonly typed: string;
  /** The committed text when this was typed. */
  readonly over: string;
  readonly isRefused?: true;
  readonly problem?: string;
}

/** Calls back when the mouse is released, if it is pressed: a message that moved its target away would lose the click. */
function afterPress(callBack: () => void): void {
  if (!document.querySelector(":active")) return callBack();
  window.addEventListener("mouseup", () => setTimeout(callBack), { capture: true, once: true });
}

/**
 * The typed, committed and reverted text of a field. The shown text is rounded, so text that the user didn't change
 * commits nothing: merely passing through a field must not change the model.
 */
export function useTextEntry(options: TextEntryOptions): TextEntry {
  const { text, commit, onEnter = (input) => input.blur(), onType, onRevert, commitOnBlur = true } = options;
  const [draft, setDraft] = useState<Draft | null>(null);
  const [focused, setFocused] = useState<HTMLInputElement | null>(null);
  /** Enter commits and blurs within one render. */
  const isPending = useRef(false);
  // It was typed for a value of the project that was open.
  useCloseWithProject(
    useCallback(() => {
      isPending.current = false;
      setDraft(null);
    }, []),
  );
  // Refused text stays to be mended, until the value changes from outside.
  if (draft && !focused && draft.over !== text) setDraft(null);

  const isOvertyped = options.selectOnFocus === true && draft === null;
  // A value that changes under the caret, as while a motion plays, would else mix with what is typed.
  useLayoutEffect(() => {
    if (isOvertyped && focused?.value === text && focused === document.activeElement) focused.select();
  }, [text, isOvertyped, focused]);

  useEscapeHandler(
    "fieldRevert",
    () => {
      if (!focused || document.activeElement !== focused) return false;
      markFieldReverted(focused, text);
      isPending.current = false;
      setDraft(null);
      onRevert?.();
      return true;
    },
    { active: focused !== null },
  );

  const type = (typed: string): void => {
    if (focused) consumeFieldReverted(focused);
    isPending.current = true;
    setDraft({ typed, over: text });
    onType?.(typed);
  };
  const settle = (typed: string): "unchanged" | "committed" | "refused" => {
    const isChanged = isPending.current && (typed !== text || options.isRounded === true);
    isPending.current = false;
    const problem = isChanged ? commit(typed) : undefined;
    if (problem === undefined) {
      setDraft(null);
      return isChanged ? "committed" : "unchanged";
    }
    // A message that is already there stays, as leaving would move the target too.
    setDraft((now) => ({ ...(now?.typed === typed && now), typed, over: text, isRefused: true }));
    afterPress(() => setDraft((now) => (now?.typed === typed ? { ...now, problem } : now)));
    isPending.current = true;
    return "refused";
  };
  return {
    problem: draft?.problem,
    type,
    input: {
      value: draft?.typed ?? text,
      "aria-invalid": draft?.isRefused,
      onChange: ({ currentTarget }) => type(currentTarget.value),
      onFocus({ currentTarget }) {
        setFocused(currentTarget);
        if (options.selectOnFocus) currentTarget.select();
      },
      onBlur({ currentTarget }) {
        setFocused(null);
        if (!consumeFieldReverted(currentTarget) && commitOnBlur) settle(currentTarget.value);
      },
      onKeyDown(event) {
        if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
        event.preventDefault();
        event.stopPropagation();
        const outcome = settle(event.currentTarget.value);
        if (outcome !== "refused") onEnter(event.currentTarget, outcome === "committed");
      },
    },
  };
}
