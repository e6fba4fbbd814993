/*
 * Shows a dialog-like popup beside its trigger, open from mount to unmount. On mount it is placed,
 * then takes the focus; Escape or a press outside it and its trigger calls onClose, and the owner
 * has to stop rendering it. On unmount the focus goes back if it was still inside.
 */
import { useLayoutEffect, useRef, type ReactNode, type RefObject } from "react";

import { classNames } from "../class-names.ts";
import { tabStopsIn, trapTab, useFocusReturn } from "../focus.ts";

import { useDismissal } from "./dismissal.ts";
import { anchorRect, useFollowAnchor } from "./follow-anchor.ts";
import { OverlayLayer } from "./overlay-layer.tsx";
import type { BesideOptions } from "./placement.ts";

import "../fields/form.css";

interface PopoverProps extends BesideOptions {
  readonly ariaLabel: string;
  readonly triggerRef: RefObject<HTMLElement | null>;
  readonly onClose: () => void;
  /** Selects what gets the focus, instead of the first control. */
  readonly initialFocus?: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** Controls in a popup beside their trigger, shown for as long as it is rendered. */
export function Popover({
  ariaLabel,
  triggerRef,
  onClose,
  initialFocus,
  className,
  children,
  ...beside
}: PopoverProps): ReactNode {
  const popup = useRef<HTMLDivElement>(null);
  // The caller's options are spread last, so a given gap replaces the 6.
  useFollowAnchor(popup, { anchor: () => anchorRect(triggerRef.current), gap: 6, ...beside });
  useDismissal(popup, triggerRef, onClose);
  useFocusReturn(popup, triggerRef);
  // Runs after the placing and after useFocusReturn has noted where to return to, as layout
  // effects run in the order of their hooks. A selector that matches nothing falls back to the
  // first control.
  useLayoutEffect(() => {
    const wanted = initialFocus === undefined ? null : popup.current?.querySelector<HTMLElement>(initialFocus);
    (wanted ?? tabStopsIn(popup.current)[0])?.focus({ preventScroll: true });
  }, [initialFocus]);
  return (
    <OverlayLayer>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- keeps Tab inside */}
      <div
        ref={popup}
        className={classNames("ov-surface ov-popup ov-popover", className)}
        role="dialog"
        aria-label={ariaLabel}
        tabIndex={-1}
        onKeyDown={trapTab}
      >
        {children}
      </div>
    </OverlayLayer>
  );
}
