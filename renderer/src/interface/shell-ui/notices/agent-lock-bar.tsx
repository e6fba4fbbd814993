/*
 * Renders the bar for an edit lease: who holds it, for how long, and a button to stop them.
 * Everything shown comes from the lease passed in, and the component keeps no state of its own.
 * Stop only sends a request to the lease store; the text changes and the button goes dead once a
 * lease with `stopping` set is rendered.
 */
import Bot from "lucide-react/icons/bot";
import Eye from "lucide-react/icons/eye";
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { ElapsedTime } from "#interface/kit/status/elapsed-time.tsx";
import { Spinner } from "#interface/kit/status/spinner.tsx";
import { requestLeaseStop, type EditLease } from "#store/edit-lease.ts";

import "./agent-lock-bar.css";

/** Says who holds the document, and lets the user stop them. */
export function AgentLockBar({ lease: { holder, label, since, stopping } }: { readonly lease: EditLease }): ReactNode {
  // The assistant has a fixed name whatever its label says; other holders go by their label.
  const name = holder === "assistant" ? "Assistant" : label;
  return (
    <div
      className="ov-surface kor-lock-bar"
      role="status"
      aria-live="polite"
      data-chrome="agent-lock"
      data-holder={holder}
    >
      {stopping ? <Spinner label="Stopping" /> : <Bot size={18} />}
      <div>
        <strong>
          {stopping ? `Stopping ${name.toLowerCase()}…` : `${name} is working`}
          <ElapsedTime since={since} />
        </strong>
        <span className="ov-hint">
          <Eye size={14} /> View only until it finishes: orbit, section, isolate, measure.
        </span>
      </div>
      <Button size="small" aria-label={`Stop ${name}`} disabled={stopping} onClick={requestLeaseStop}>
        Stop
      </Button>
    </div>
  );
}
