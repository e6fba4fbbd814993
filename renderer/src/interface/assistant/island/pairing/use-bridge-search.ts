/*
 * Probes for the bridge on a chain of timeouts: every three seconds during the first minute, then
 * every ten. The chain stops while the page is hidden, starts again when it is shown, and ends for
 * good once the bridge is found.
 */
import { useEffect, useEffectEvent, useState } from "react";

import type { AssistantBridgeClient } from "#interface/host/assistant-bridge.ts";

export type BridgeSearch = "looking" | "found" | "missing";

const EAGER_MS = 60_000;
const EAGER_PERIOD_MS = 3000;
const CALM_PERIOD_MS = 10_000;

/** Looks for the bridge until it is found, but not while nobody sees the page. */
export function useBridgeSearch(bridge: AssistantBridgeClient): {
  readonly search: BridgeSearch;
  readonly lookAgain: () => void;
} {
  const [search, setSearch] = useState<BridgeSearch>("looking");
  const look = async (loud: boolean): Promise<void> => {
    // A probe that fails counts as one that found nothing.
    const { found } = await bridge.probe({ loud }).catch(() => ({ found: false }));
    // Probes can overlap, so a late miss must not undo a find.
    setSearch((former) => (found || former === "found" ? "found" : "missing"));
  };
  const lookQuietly = useEffectEvent(() => void look(false));
  const isFound = search === "found";
  useEffect(() => {
    if (isFound) return;
    const since = Date.now();
    const ending = new AbortController();
    let waiting: ReturnType<typeof setTimeout> | undefined;
    const lookOn = (): void => {
      // A change of visibility can come while a timeout is pending; without this, two chains would
      // run side by side.
      clearTimeout(waiting);
      if (document.hidden) return;
      lookQuietly();
      waiting = setTimeout(lookOn, Date.now() - since < EAGER_MS ? EAGER_PERIOD_MS : CALM_PERIOD_MS);
    };
    lookOn();
    document.addEventListener("visibilitychange", lookOn, { signal: ending.signal });
    return () => {
      clearTimeout(waiting);
      ending.abort();
    };
  }, [isFound]);
  return { search, lookAgain: () => void look(true) };
}
