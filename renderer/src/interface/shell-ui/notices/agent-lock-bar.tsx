import Bot from "lucide-react/icons/bot";
import Eye from "lucide-react/icons/eye";
import { useEffect, useState, type ReactNode } from "react";

import { requestLeaseStop, type EditLease } from "#store/edit-lease.ts";

import { Button } from "../../kit/button.tsx";
import { Spinner } from "../../kit/spinner.tsx";

import "./agent-lock-bar.css";

function formatLeaseElapsed(since: number, now: number): string {
  const seconds = Math.max(0, Math.round((now - since) / 1000));
  return seconds < 60 ? `${seconds} s` : `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}

/** Says who holds the document, and lets the user stop them. */
export function AgentLockBar({ lease: { holder, label, since, stopping } }: { readonly lease: EditLease }): ReactNode {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const clock = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(clock);
  }, []);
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
          {/* Not read out anew with every second. */}
          <span role="timer" aria-live="off">{` · ${formatLeaseElapsed(since, now)}`}</span>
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
