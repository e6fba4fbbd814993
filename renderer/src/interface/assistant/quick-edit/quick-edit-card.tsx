/*
 * Shows the small card in which the user describes a change and sends it to the assistant or
 * copies it as a prompt. The card keeps no state of its own: text, strokes, references and pending
 * work live in quickEditStore, and its controls call quickEditActions. Whether an assistant is
 * available decides what Enter does and which buttons appear. OpenCard is mounted only while the
 * card is open, so its effects start afresh with each opening.
 */
import Check from "lucide-react/icons/check";
import Copy from "lucide-react/icons/copy";
import Eraser from "lucide-react/icons/eraser";
import PenLine from "lucide-react/icons/pen-line";
import X from "lucide-react/icons/x";
import { useEffect, useRef, type KeyboardEvent, type ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { useFreeTextEscape } from "#interface/kit/layers/escape-chain.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantStore } from "../runtime/assistant-store.ts";

import { quickEditActions, quickEditStore, type QuickEditState } from "./quick-edit-store.ts";

import "./quick-edit.css";

/** Asks for a change of what is selected or drawn on, or copies the request for an agent elsewhere. */
export const QuickEditCard = (): ReactNode => useSelected(quickEditStore, ({ open }) => open) && <OpenCard />;

function OpenCard(): ReactNode {
  const state = useSelected(quickEditStore, (current) => current);
  const isAvailable = useSelected(assistantStore, ({ available }) => available);
  const { drawing, strokes, note, error } = state;
  const field = useNoteFocus();
  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>): void => {
    // Typing is no shortcut.
    event.stopPropagation();
    // Shift+Enter makes a new line, and an Enter that confirms an input method's composition must
    // not send a half-written note.
    if (event.key === "Enter" && !event.shiftKey && !event.nativeEvent.isComposing) {
      event.preventDefault();
      void (isAvailable ? quickEditActions.send() : quickEditActions.copyPrompt());
    }
  };
  useFreeTextEscape(field, () => {
    field.current?.blur();
    // The card closes only if there is nothing to lose: a note, a reference or a stroke keeps it
    // open, and then just the focus leaves the field.
    if (note.trim() === "" && state.references.length + strokes.length === 0) quickEditActions.close();
  });
  return (
    <section className="ov-surface ov-quick-edit" aria-label="Quick Edit" data-chrome="quick-edit">
      <header>
        <strong>Quick Edit</strong>
        <span className="ov-hint">{attachedText(state)}</span>
        <IconButton
          icon={PenLine}
          label="Markup"
          tip={drawing ? "Stop drawing (the view takes the pointer again)" : "Markup: draw on the view"}
          variant="quiet"
          pressed={drawing}
          onClick={() => quickEditActions.setDrawing(!drawing)}
        />
        {strokes.length > 0 && (
          <IconButton
            icon={Eraser}
            label="Clear the markup"
            variant="quiet"
            onClick={() => quickEditActions.clearStrokes()}
          />
        )}
        <IconButton icon={X} label="Close Quick Edit" variant="quiet" onClick={() => quickEditActions.close()} />
      </header>
      <textarea
        ref={field}
        rows={2}
        placeholder="Describe your change"
        aria-label="Describe your change"
        value={note}
        onChange={({ currentTarget }) => quickEditActions.setNote(currentTarget.value)}
        onKeyDown={onKeyDown}
        onKeyUp={keepToItself}
      />
      {error !== null && (
        <p className="ov-error-text" role="alert">
          {error}
        </p>
      )}
      <footer>
        <CopyButton state={state} isAvailable={isAvailable} />
        {isAvailable && <SendButton state={state} />}
      </footer>
    </section>
  );
}

function attachedText({ references, strokes }: QuickEditState): string {
  // Parts that don't apply are false and are filtered out. If none is left, the hint says what to
  // do instead.
  const attached = [references.length > 0 && countText(references.length, "ref"), strokes.length > 0 && "markup"];
  return attached.filter(Boolean).join(" · ") || "select or draw on the model";
}

/** Another field that the user is typing in keeps the focus. */
function useNoteFocus() {
  const note = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    const focus = (): void => {
      const active = document.activeElement;
      // The note itself is excepted, as it is a textarea too and would otherwise count as another
      // field.
      if (active !== note.current && active?.matches("input, textarea, [contenteditable]")) return;
      note.current?.focus({ preventScroll: true });
    };
    // Focuses at once and again after the current event has been dealt with. The second call makes
    // the same check, so it won't take the focus from a field that the user has gone to meanwhile.
    const focusTwice = (): void => {
      focus();
      // The press that asked for it may still take the focus away.
      setTimeout(focus);
    };
    focusTwice();
    // A new focusRequest brings the focus back while the card is already open, when no mount would
    // do it. The returned unsubscribe function is the effect's cleanup.
    return quickEditStore.subscribe(({ focusRequest }, former) => {
      if (focusRequest !== former.focusRequest) focusTwice();
    });
  }, []);
  return note;
}

interface ActionProps {
  readonly state: QuickEditState;
}

/**
 * While one action is pending, both buttons are disabled, so a request can't be copied and sent at
 * the same time. A note of mere spaces counts as empty.
 */
const canAct = ({ note, pending }: QuickEditState): boolean => note.trim() !== "" && pending === null;

function CopyButton({ state, isAvailable }: ActionProps & { readonly isAvailable: boolean }): ReactNode {
  const { copied, pending } = state;
  // Without an assistant, copying is the main way out: the button becomes the primary one and
  // shows its text, not just the icon.
  const tip = isAvailable
    ? "Copy as a prompt for an agent elsewhere"
    : "No assistant connected here: copy the prompt for your agent";
  const Glyph = copied ? Check : Copy;
  return (
    <Tooltip content={copied ? "Copied" : tip} describeDisabled contents>
      <Button
        variant={isAvailable ? "secondary" : "primary"}
        icon={<Glyph size={15} />}
        aria-label={copied ? "Prompt copied" : "Copy Prompt"}
        disabled={!canAct(state)}
        loading={pending === "copy"}
        loadingLabel="Copying"
        onClick={() => void quickEditActions.copyPrompt()}
      >
        {!isAvailable && "Copy Prompt"}
      </Button>
    </Tooltip>
  );
}

function SendButton({ state }: ActionProps): ReactNode {
  // A busy assistant doesn't block sending; only the label changes, to say that the request will
  // wait.
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  return (
    <Button
      variant="primary"
      disabled={!canAct(state)}
      loading={state.pending === "send"}
      loadingLabel="Sending"
      onClick={() => void quickEditActions.send()}
    >
      {isBusy ? "Queue" : "Send"}
    </Button>
  );
}
