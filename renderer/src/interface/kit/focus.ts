import { useLayoutEffect, useState, type KeyboardEvent, type MouseEvent, type RefObject } from "react";

const FOCUSABLE = "button, a[href], input:not([type=hidden]), select, textarea, [tabindex]";

/** What Tab reaches, in order. */
export const tabStopsIn = (container: Element | null | undefined): HTMLElement[] =>
  [...(container?.querySelectorAll<HTMLElement>(FOCUSABLE) ?? [])].filter(
    (element) => !element.matches(':disabled, [tabindex="-1"]') && !element.closest("[hidden], [inert]"),
  );

/** Keeps Tab inside the element that listens. */
export function trapTab(event: KeyboardEvent<HTMLElement>): void {
  const { key, shiftKey, currentTarget, target } = event;
  if (key !== "Tab" || !(target instanceof Node) || !currentTarget.contains(target)) return;
  const stops = tabStopsIn(currentTarget);
  const [from, to] = shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
  if (to && target !== from && target !== currentTarget) return;
  event.preventDefault();
  (to ?? currentTarget).focus();
}

/**
 * When a popup goes while it has the focus, the focus returns to its trigger, or to where it came from. Who was writing
 * goes on writing, if the trigger has left the focus there.
 */
export function useFocusReturn(popup: RefObject<HTMLElement | null>, trigger?: RefObject<HTMLElement | null>): void {
  const [before] = useState(() => document.activeElement);
  useLayoutEffect(() => {
    const element = popup.current;
    // An item of a menu that opened this popup is gone by now, and has passed the focus on.
    const isWriting = before instanceof HTMLTextAreaElement && before.isConnected;
    const opener = (!isWriting && trigger?.current) || (before?.isConnected ? before : document.activeElement);
    return () => {
      const hasFocus = document.activeElement === document.body || element?.contains(document.activeElement);
      if (hasFocus && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, [popup, trigger, before]);
}

/** After a click with a pointer, Enter and Space belong to the running tool again, not to the button. */
export function blurAfterPointerClick({ detail, currentTarget }: MouseEvent<HTMLElement>): void {
  if (detail > 0) currentTarget.blur();
}

/** Where Home, End or an arrow key leads in a list that wraps around; none for other keys. */
export function wrappedMove(key: string, at: number, count: number, withSideways = false): number | undefined {
  if (key === "Home") return 0;
  if (key === "End") return count - 1;
  if (key === "ArrowDown" || (withSideways && key === "ArrowRight")) return (at + 1) % count;
  if (key === "ArrowUp" || (withSideways && key === "ArrowLeft")) return (at + count - 1) % count;
  return undefined;
}
