/*
 * Shows a card for one pending approval and sends the answer with its request id. It keeps no
 * state: the card changes or goes when the rows do, and an older pending approval comes up once
 * the newer one is settled.
 */
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { ChatRow } from "../rows/chat-row.ts";

/** Waits for the answer to the agent's newest question whether it may go on. */
export function ApprovalBar({ rows }: { readonly rows: readonly ChatRow[] }): ReactNode {
  // The search runs from the end, where the newest row stands.
  const pending = rows.findLast((row) => row.kind === "approval" && row.state === "pending");
  // Covers the case of no match and also narrows the type, which the search doesn't.
  if (pending?.kind !== "approval") return null;
  const { requestId, destructive, title } = pending;
  return (
    <section className="kor-chat-card" aria-label="Pending agent approval" aria-live="polite" data-tone="warning">
      <strong>{destructive ? "Destructive approval" : "Approval required"}</strong>
      <p>{title}</p>
      <footer>
        <Button onClick={() => assistantActions.respondApproval(requestId, "denied")}>Deny</Button>
        <Button variant="primary" onClick={() => assistantActions.respondApproval(requestId, "approved")}>
          Approve
        </Button>
      </footer>
    </section>
  );
}
