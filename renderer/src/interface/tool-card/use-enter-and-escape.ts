import { useEffect, useEffectEvent } from "react";

import { useEscapeHandler } from "../kit/escape-chain.ts";
import { isKeyForControl } from "../shell-ui/keyboard/key-for-control.ts";

/** While the component is shown, Enter confirms and Escape cancels, as they do for a tool of the document. */
export function useEnterAndEscape(confirm: () => void, cancel: () => void): void {
  useEscapeHandler("tool", cancel);

  const takeKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.isComposing || event.defaultPrevented || isKeyForControl(event)) return;
    event.preventDefault();
    confirm();
  });
  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener("keydown", (event) => takeKey(event), { signal: listening.signal });
    return () => listening.abort();
  }, []);
}
