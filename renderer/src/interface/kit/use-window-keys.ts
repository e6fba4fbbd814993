import { useEffect, useEffectEvent } from "react";

interface KeyListening {
  readonly active?: boolean;
  /** Before whatever has the focus gets the key. */
  readonly first?: boolean;
}

/** Hears every key that is pressed in the window while the component is shown. */
export function useWindowKeys(
  takeKey: (event: KeyboardEvent) => void,
  { active = true, first = false }: KeyListening = {},
): void {
  const take = useEffectEvent(takeKey);
  useEffect(() => {
    if (!active) return;
    const listening = new AbortController();
    window.addEventListener("keydown", (event) => take(event), { capture: first, signal: listening.signal });
    return () => listening.abort();
  }, [active, first]);
}
