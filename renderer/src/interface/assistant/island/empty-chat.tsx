/*
 * Fills a conversation that has no rows with advice that depends on the provider. A ready provider
 * gets an example prompt; otherwise the discovery results decide between a single hint and a list
 * of reasons, one for each program.
 */
import type { ReactNode } from "react";

import { useSelected } from "#store/use-selected.ts";

import type { HarnessDiscovery } from "../runtime/assistant-state.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { isProviderReady } from "./provider-ready.ts";

/** What to do first, in a conversation without a word. */
export function EmptyChat(): ReactNode {
  const isReady = useSelected(assistantStore, isProviderReady);
  const discoveries = useSelected(assistantStore, (state) => state.discoveries);
  // A null hint is the signal to list the reasons instead of showing a paragraph.
  const hint = isReady
    ? "Describe the part you need — for example “an enclosure for a Raspberry Pi 5 with ventilation slots”. The assistant builds it as normal History steps you can edit."
    : missingHint(discoveries);
  return (
    <div className="kor-chat-empty">
      {hint === null ? (
        <>
          <strong>No compatible local harness is available.</strong>
          <ul>
            {discoveries.map(
              (discovery) =>
                discovery.state !== "available" && (
                  <li key={discovery.provider}>
                    {discovery.provider} · {discovery.state}: {discovery.detail}
                  </li>
                ),
            )}
          </ul>
        </>
      ) : (
        <p>{hint}</p>
      )}
    </div>
  );
}

/** Null when each program has a reason of its own. */
function missingHint(discoveries: readonly HarnessDiscovery[]): string | null {
  // The order of these tests matters. `every` is true for an empty list, so without the length
  // check no result at all would read as no program found. One program not configured and another
  // failing differently gives null, and both are listed.
  if (discoveries.some(({ state }) => state === "available")) return "Choose an available local harness to start.";
  if (discoveries.length === 0) return "No local harness discovery result is available.";
  return discoveries.every(({ state }) => state === "notConfigured")
    ? "No agent CLI found. Install Claude Code, Codex or OpenCode and sign in with your own account, then look again (model menu or settings)."
    : null;
}
