/*
 * Shows its children in a popover at a given place and keeps pointer and key events there to
 * itself. A layout effect opens, places and focuses it before the browser paints, while a listener
 * on the window notices presses outside. Closing is the parent's work: the menu only calls
 * `onClose` and stays until it is no longer rendered.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef, type KeyboardEvent, type ReactNode } from "react";

import "./floating-menu.css";

interface FloatingMenuProps {
  /** Where the menu opens, in pixels of the page; it stays inside the window. */
  readonly x: number;
  readonly y: number;
  readonly label: string;
  readonly width?: number;
  /**
   * Called for Escape and for a press outside. Choosing an item calls nothing here, so the items
   * close the menu in their own handlers.
   */
  readonly onClose: () => void;
  readonly children: ReactNode;
}

const MARGIN_PX = 8;

/** A menu over everything else, until an item is chosen, Escape is pressed, or the user presses elsewhere. */
export function FloatingMenu({ x, y, label, width, onClose, children }: FloatingMenuProps): ReactNode {
  const menu = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = menu.current;
    if (!element) return;
    // Has to come before the measuring: a popover that isn't open has no layout, and its size
    // would be 0.
    element.showPopover();
    const { offsetWidth, offsetHeight } = element;
    // With a window 1400 wide and a menu of 200, x = 1390 becomes 1192. In a window too narrow for
    // the menu the outer `max` wins, so its left edge stays visible.
    element.style.left = `${Math.max(MARGIN_PX, Math.min(x, innerWidth - offsetWidth - MARGIN_PX))}px`;
    element.style.top = `${Math.max(MARGIN_PX, Math.min(y, innerHeight - offsetHeight - MARGIN_PX))}px`;
    element.querySelector("button")?.focus();
  }, [x, y]);
  // Lets the listener below be added once and still call the `onClose` of the latest render.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const closeOutside = ({ target }: Event): void => {
      if (!(target instanceof Node) || !menu.current?.contains(target)) close();
    };
    // In the capture phase, so that an element that stops the event's propagation can't keep the
    // menu open.
    window.addEventListener("pointerdown", closeOutside, true);
    return () => window.removeEventListener("pointerdown", closeOutside, true);
  }, []);
  const takeKey = (event: KeyboardEvent<HTMLElement>): void => {
    event.stopPropagation();
    if (event.key === "Escape") onClose();
    else moveFocus(event);
  };
  return (
    <div
      ref={menu}
      className="kor-menu"
      style={{ width }}
      popover="manual"
      role="menu"
      tabIndex={-1}
      aria-label={label}
      onKeyDown={takeKey}
      onPointerDown={stop}
      onPointerMove={stop}
      onPointerUp={stop}
      onWheel={stop}
    >
      {children}
    </div>
  );
}

/** What happens in the menu is no business of the view around it. */
const stop = (event: { stopPropagation: () => void }): void => event.stopPropagation();

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (step === undefined) return;
  event.preventDefault();
  const items = [...event.currentTarget.querySelectorAll("button")];
  const at = items.findIndex((item) => item === document.activeElement);
  // Wraps at both ends: from the last item down gives index 0, from the first one up gives -1,
  // which `at` reads as the last. Without any buttons nothing is focused.
  items.at((at + step) % items.length)?.focus();
}
