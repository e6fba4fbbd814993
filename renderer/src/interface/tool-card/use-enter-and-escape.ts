import { useEffect, useEffectEvent } from "react";

const TAKES_ENTER = 'input, textarea, [contenteditable="true"]';

/** While the component is shown, Enter confirms, and an Escape that nothing else took cancels. */
export function useEnterAndEscape(confirm: () => void, cancel: () => void): void {
  const takeKey = useEffectEvent((event: KeyboardEvent) => {
    const { key, target } = event;
    const confirms = key === "Enter" && !(target instanceof Element && target.closest(TAKES_ENTER));
    if (event.isComposing || (!confirms && key !== "Escape")) return;
    event.preventDefault();
    (confirms ? confirm : cancel)();
  });
  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener("keydown", (event) => takeKey(event), { signal: listening.signal });
    return () => listening.abort();
  }, []);
}
