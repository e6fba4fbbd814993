/*
 * Shows that agent access is on and offers to copy the connection or to turn the access off. The
 * endpoint store supplies both the state and the actions; only the short "Copied" label is kept
 * locally. Failures of either action are reported as notices.
 */
import { useState, type ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { automationEndpointStore } from "#interface/agent-api/endpoint/endpoint-store.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { useTimer } from "#interface/kit/use-timer.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

const COPIED_MS = 1500;

/** Stays in sight for as long as agents outside the program can reach the window. */
export function AgentAccessChip(): ReactNode {
  const endpoint = useSelected(automationEndpointStore, (state) => state);
  const [isCopied, setCopied] = useState(false);
  const timer = useTimer();
  const { enabled, url, busy, requestCount, lastMethod } = endpoint;
  // Hooks have to run in the same order at every render, so this exit must stay below them.
  if (!enabled || url === null) return null;

  async function copy(): Promise<void> {
    const text = endpoint.connectionText();
    if (text === null) return;
    try {
      // The label changes only once the clipboard has taken the text; a rejected write ends in the
      // notice instead.
      await navigator.clipboard.writeText(text);
      setCopied(true);
      timer.start(() => setCopied(false), COPIED_MS);
    } catch (error) {
      notify(`The connection could not be copied: ${errorText(error)}`, "warning");
    }
  }

  async function turnOff(): Promise<void> {
    await endpoint.setEnabled(false);
    // The state is read afresh, because endpoint still holds what it was when the button was
    // rendered, before the attempt to turn off.
    const { error } = automationEndpointStore.getState();
    if (error !== null) notify(`Agent access is still on: ${error}`, "warning");
  }

  const address = url.replace(/^\w+:\/\//u, "").replace(/\/rpc$/u, "");
  // A count of zero gives false and a missing method is empty; both are filtered out, so no
  // separator is left hanging.
  const tip = [address, requestCount > 0 && countText(requestCount, "request"), lastMethod].filter(Boolean).join(" · ");
  return (
    <div className="ov-surface kor-status" role="status" aria-label="Agent access is on" data-chrome="agent-access">
      <Tooltip content={tip} side="top" contents>
        <span className="kor-agent-label">Agent access on</span>
      </Tooltip>
      <Button variant="quiet" size="small" onClick={() => void copy()}>
        {isCopied ? "Copied" : "Copy connection"}
      </Button>
      <Button variant="quiet" size="small" disabled={busy} onClick={() => void turnOff()}>
        Turn off
      </Button>
    </div>
  );
}
