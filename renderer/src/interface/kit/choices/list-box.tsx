/*
 * Shows a popup list that follows its anchor and matches its width, together with the options to
 * put in it. The owner keeps the focus and the active index; the list only scrolls to that option.
 * Pressing the mouse in the list is kept from moving the focus, which would otherwise leave the
 * field.
 */
import { useLayoutEffect, useRef, type ComponentProps, type ReactNode, type RefObject } from "react";

import { anchorRect, useFollowAnchor } from "../layers/follow-anchor.ts";
import { OverlayLayer } from "../layers/overlay-layer.tsx";
import type { Side } from "../layers/placement.ts";

import "../menus/menu.css";

interface ListBoxProps {
  /** Its options have this id, "-" and their index. */
  readonly id: string;
  readonly label: string | undefined;
  readonly anchor: RefObject<HTMLElement | null>;
  readonly activeIndex: number;
  readonly side?: Side;
  readonly gap?: number;
  readonly listRef?: RefObject<HTMLDivElement | null>;
  readonly children: ReactNode;
}

/** The list beside a select box or a field, which keeps the focus. */
export function ListBox({
  id,
  label,
  anchor,
  activeIndex,
  side = "bottom",
  gap = 4,
  listRef,
  children,
}: ListBoxProps): ReactNode {
  const own = useRef<HTMLDivElement>(null);
  // One ref serves both the placing and the element, so a caller's own ref replaces the inner one.
  const list = listRef ?? own;
  useFollowAnchor(list, { anchor: () => anchorRect(anchor.current), side, gap, matchWidth: true });
  useLayoutEffect(() => {
    // For id "units" and index 2 this looks for "units-2"; an index without such an option scrolls
    // nothing.
    document.getElementById(`${id}-${activeIndex}`)?.scrollIntoView({ block: "nearest" });
  }, [id, activeIndex]);
  return (
    <OverlayLayer>
      <div
        ref={list}
        id={id}
        className="ov-surface ov-popup ov-menu ov-list-box"
        role="listbox"
        aria-label={label}
        tabIndex={-1}
        onMouseDown={(event) => event.preventDefault()}
      >
        {children}
      </div>
    </OverlayLayer>
  );
}

interface ListBoxOptionProps extends ComponentProps<"button"> {
  /** Whether it is the one that Enter takes. */
  readonly isActive: boolean;
}

/**
 * The caller has to pass the `id` that the list looks for. Passed props come last, so they can
 * replace the defaults here.
 */
export const ListBoxOption = ({ isActive, ...button }: ListBoxOptionProps): ReactNode => (
  <button
    type="button"
    className="ov-menu-item"
    role="option"
    tabIndex={-1}
    aria-selected={isActive}
    data-keyboard-active={isActive || undefined}
    {...button}
  />
);
