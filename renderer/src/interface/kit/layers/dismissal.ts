import { useEffect, useEffectEvent, type RefObject } from "react";

import { useEscapeHandler } from "./escape-chain.ts";

type Part = RefObject<HTMLElement | null> | undefined;

/** Closes a popup on Escape, and on a press outside it and its trigger. */
export function useDismissal(popup: Part, trigger: Part, onClose: () => void): void {
  useEscapeHandler("menu", () => onClose());
  const press = useEffectEvent(({ target }: Event) => {
    if (target instanceof Element) {
      if (popup?.current?.contains(target) || trigger?.current?.contains(target)) return;
      // What was opened from within the popup stands in a later layer.
      const [own, other] = [popup?.current, target].map((element) => element?.closest("[data-overlay-layer]"));
      if (other && (!own || own.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING)) return;
    }
    onClose();
  });
  useEffect(() => {
    const listening = new AbortController();
    document.addEventListener("pointerdown", (event) => press(event), { capture: true, signal: listening.signal });
    return () => listening.abort();
  }, []);
}
