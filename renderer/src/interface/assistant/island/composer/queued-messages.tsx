/*
 * Lists the messages waiting in the assistant store, each with its count of references and a
 * button to remove it. Sending and removing go through the assistant actions, and the list is
 * redrawn from the store.
 */
import ListEnd from "lucide-react/icons/list-end";
import Send from "lucide-react/icons/send";
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

/** What the user wrote while a turn was running. */
export function QueuedMessages(): ReactNode {
  const queued = useSelected(assistantStore, (state) => state.queued);
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  // Leaves out the whole list, so that no empty labelled list is announced.
  if (queued.length === 0) return null;
  // Just the first message can be sent by hand, and not during a turn, which keeps the queue in
  // order. Removal goes by id because positions shift as messages leave.
  return (
    <ul className="kor-chat-list" aria-label="Queued messages">
      {queued.map(({ id, text, references }, index) => (
        <li key={id} className={rightStackClasses.row}>
          <ListEnd size={14} />
          <span className={rightStackClasses.rowName}>
            {text}
            {references.length > 0 && ` · ${references.length} ref.`}
          </span>
          {index === 0 && !isBusy && (
            <IconButton
              icon={Send}
              label="Send the queued message now"
              tip="Send now"
              onClick={() => void assistantActions.sendQueued()}
            />
          )}
          <IconButton
            icon={X}
            label={`Remove queued message ${index + 1}`}
            tip="Remove from the queue"
            onClick={() => assistantActions.removeQueued(id)}
          />
        </li>
      ))}
    </ul>
  );
}
