import { useState, type ReactNode } from "react";

import { useSelected } from "#store/use-selected.ts";

import { Button } from "../../kit/button.tsx";
import type { AgentEvent } from "../events/agent-event.ts";
import { assistantActions } from "../runtime/assistant-actions.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

/** The chat. */
export function AssistantIsland(): ReactNode {
  const { busy, live, review, reviewUndoable } = useSelected(assistantStore, (state) => state);
  const [prompt, setPrompt] = useState("");
  const approvals = new Map(live.flatMap((event) => (event.kind === "approval" ? [[event.requestId, event]] : [])));
  const pending = [...approvals.values()].findLast(({ state }) => state === "pending");
  return (
    <section aria-label="Assistant" data-chrome="assistant-column" className="ov-surface" style={{ width: 360 }}>
      <div role="log" aria-label="Agent conversation">
        {live.map((event) => (
          <p key={event.id}>{rowText(event)}</p>
        ))}
      </div>
      {pending && (
        <>
          <Button onClick={() => assistantActions.respondApproval(pending.requestId, "denied")}>Deny</Button>
          <Button onClick={() => assistantActions.respondApproval(pending.requestId, "approved")}>Approve</Button>
        </>
      )}
      {review && (
        <>
          <Button disabled={!reviewUndoable} onClick={() => assistantActions.undoTurn()}>
            Undo turn
          </Button>
          <Button onClick={() => assistantActions.keepReview()}>Keep</Button>
        </>
      )}
      <textarea
        aria-label="Agent prompt"
        value={prompt}
        onChange={({ currentTarget }) => setPrompt(currentTarget.value)}
        onKeyDown={(event) => event.stopPropagation()}
      />
      <Button
        onClick={() => {
          void assistantActions.send(prompt);
          setPrompt("");
        }}
      >
        {busy ? "Queue" : "Send"}
      </Button>
      {busy && <Button onClick={() => assistantActions.stop()}>Stop</Button>}
    </section>
  );
}

function rowText(event: AgentEvent): string {
  if (event.kind === "message") return event.text;
  if (event.kind === "error") return event.message;
  if (event.kind === "command") return event.command;
  return event.kind === "approval" ? event.title : "";
}
