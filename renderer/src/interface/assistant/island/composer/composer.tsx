/*
 * Gathers the prompt field, its toolbar and the bars about the current turn into one form, and
 * sends what was written. The text lives in a store handed in from outside, so it outlasts this
 * component. The send button, the keyboard shortcut and a retry share one send function, which
 * empties the prompt at once and puts the text back if the message is not accepted.
 */
import ListEnd from "lucide-react/icons/list-end";
import Send from "lucide-react/icons/send";
import Square from "lucide-react/icons/square";
import { useRef, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";
import { PickBar } from "../bars/pick-bar.tsx";
import { ReviewBar } from "../bars/review-bar.tsx";
import { ComposerToolbar } from "../pickers/composer-toolbar.tsx";
import { isProviderReady } from "../provider-ready.ts";

import { PromptField } from "./prompt-field.tsx";
import { QueuedMessages } from "./queued-messages.tsx";
import { RecoveryBar } from "./recovery-bar.tsx";
import { ReferenceChips } from "./reference-chips.tsx";
import { RunStatus } from "./run-status.tsx";
import type { UnsentPrompt } from "./unsent-prompt.ts";

import "./composer.css";

interface ComposerProps {
  readonly unsent: UnsentPrompt;
  /** Why the last message, or its turn, came to nothing. */
  readonly problem: string | undefined;
  /** Called for a message that begins a turn. */
  readonly onSend: () => void;
}

export function Composer({ unsent, problem, onSend }: ComposerProps): ReactNode {
  const prompt = useSelected(unsent, (state) => state.text);
  // Shared with the prompt field, which anchors its completion list to the whole box rather than
  // to the textarea.
  const box = useRef<HTMLDivElement>(null);
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  const isReady = useSelected(assistantStore, isProviderReady);
  const text = prompt.trim();
  const canSend = text !== "" && isReady;
  const send = async (): Promise<void> => {
    // The keyboard shortcut doesn't go through the button, so its disabled state alone would not
    // stop an empty message.
    if (!canSend) return;
    // Emptied before the wait, so that whatever is typed meanwhile counts as the next message.
    unsent.setState({ text: "" });
    // A message sent during a turn is queued and begins none, so it isn't reported.
    if (!isBusy) onSend();
    // On refusal the text returns in front of anything newly typed: "a" refused while "b" was
    // written gives "a", a blank line, then "b".
    if (await assistantActions.send(text)) return;
    // The user may have begun the next one.
    unsent.setState(({ text: next }) => ({ text: next === "" ? text : `${text}\n\n${next}` }));
  };
  // Retry sends the prompt if there is something to send, and otherwise continues the turn. While
  // busy with an empty prompt, Stop stands alone; with text, the submit button queues.
  return (
    <form
      className="kor-chat-composer"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page.
        event.preventDefault();
        void send();
      }}
    >
      <div className="kor-chat-turn">
        {problem !== undefined && (
          // A message that was refused is in the prompt again.
          <RecoveryBar problem={problem} onRetry={() => (canSend ? void send() : assistantActions.continueTurn())} />
        )}
        <RunStatus />
        <ReviewBar />
        <PickBar />
        <QueuedMessages />
      </div>
      <div ref={box} className="kor-chat-box">
        <ReferenceChips />
        <PromptField
          value={prompt}
          boxRef={box}
          onChange={(next) => unsent.setState({ text: next })}
          onSend={() => void send()}
        />
        <div className="kor-chat-tools">
          <ComposerToolbar />
          {isBusy && <StopButton />}
          {!(isBusy && text === "") && (
            <IconButton
              type="submit"
              variant="primary"
              icon={isBusy ? ListEnd : Send}
              label={isBusy ? "Queue" : "Send"}
              aria-keyshortcuts="Control+Enter Meta+Enter"
              disabled={!canSend}
            />
          )}
        </div>
      </div>
    </form>
  );
}

function StopButton(): ReactNode {
  // Disables the button once a stop has been asked for, so it can't be asked for twice.
  const isStopping = useSelected(assistantStore, ({ stopping }) => stopping);
  return (
    <Button
      size="small"
      icon={<Square size={10} fill="currentColor" />}
      disabled={isStopping}
      onClick={() => assistantActions.stop()}
    >
      {isStopping ? "Stopping…" : "Stop"}
    </Button>
  );
}
