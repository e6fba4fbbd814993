/*
 * Renders an item of a menu that opens a further menu at its side, by pointer, click or key.
 * Hovering works through one shared timer, which opens or closes after a delay; clicks and keys
 * act at once and cancel it. The submenu is rendered inside the same wrapper as its item, so
 * moving the pointer from one to the other within the delay keeps it open.
 */
import ChevronRight from "lucide-react/icons/chevron-right";
import { useId, useRef, useState, type KeyboardEvent, type MouseEvent, type ReactNode } from "react";
import { flushSync } from "react-dom";

import { anchorRect } from "../layers/follow-anchor.ts";
import { useTimer } from "../use-timer.ts";

import { ownItems } from "./menu-context.ts";
import { MenuItem } from "./menu-item.tsx";
import { Menu } from "./menu.tsx";

interface SubmenuProps {
  readonly label: string;
  readonly icon?: ReactNode;
  /** Quiet text before the arrow. */
  readonly detail?: ReactNode;
  readonly children: ReactNode;
  readonly ariaLabel?: string;
  readonly className?: string;
  readonly defaultOpen?: boolean;
  /**
   * In milliseconds. Closing takes the longer of this and the minimum: 150 opens after 150 and
   * closes after 300, while 500 gives 500 for both.
   */
  readonly hoverOpenDelay?: number;
}

/** Time for the pointer to cut a corner on its way into the submenu. */
const MIN_CLOSE_DELAY_MS = 300;

/**
 * Stopping the event keeps the surrounding menu from acting on the same key, and preventing its
 * default keeps Enter from also clicking the button, which would close a pinned submenu again.
 */
const onKey =
  (keys: readonly string[], act: () => void) =>
  (event: KeyboardEvent): void => {
    if (!keys.includes(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  };

export function Submenu(props: SubmenuProps): ReactNode {
  const {
    label,
    icon,
    detail,
    children,
    ariaLabel = label,
    className,
    defaultOpen = false,
    hoverOpenDelay = 150,
  } = props;
  // Both "hovered" and "pinned" are open. They differ on a click, which pins a hovered submenu but
  // closes a pinned one.
  const [state, setState] = useState<"closed" | "hovered" | "pinned">(defaultOpen ? "hovered" : "closed");
  const item = useRef<HTMLButtonElement>(null);
  const id = useId();
  const timer = useTimer();
  const isOpen = state !== "closed";

  const change = (next: typeof state): void => {
    // A pending hover would otherwise overwrite the new state: after a click at 100 ms, the timer
    // would turn "pinned" back into "hovered" at 150 ms.
    timer.cancel();
    setState(next);
  };
  const enter = (): void => {
    // The submenu has to be in the page before its first item can be looked up and focused.
    flushSync(() => change("pinned"));
    ownItems(document.getElementById(id))[0]?.focus();
  };
  const click = (event: MouseEvent): void => {
    // Tells `MenuItem` to stop after this handler, as it would otherwise close the whole menu.
    event.preventDefault();
    change(state === "pinned" ? "closed" : "pinned");
  };
  return (
    <div
      role="none"
      onPointerEnter={() => (isOpen ? timer.cancel() : timer.start(() => setState("hovered"), hoverOpenDelay))}
      onPointerLeave={({ pointerType }) => {
        // A finger leaves whenever it is lifted.
        if (pointerType !== "touch")
          timer.start(() => setState("closed"), Math.max(hoverOpenDelay, MIN_CLOSE_DELAY_MS));
      }}
    >
      <MenuItem
        ref={item}
        icon={icon}
        detail={
          <>
            {detail}
            <ChevronRight size={14} />
          </>
        }
        aria-haspopup="menu"
        aria-expanded={isOpen}
        aria-controls={isOpen ? id : undefined}
        onClick={click}
        onKeyDown={onKey(["ArrowRight", "Enter", " "], enter)}
      >
        {label}
      </MenuItem>
      {isOpen && (
        <Menu
          {...{ id, ariaLabel, className }}
          autoFocus={false}
          triggerRef={item}
          placement={{ anchor: () => anchorRect(item.current), side: "right", gap: -2 }}
          onClose={() => change("closed")}
          onKeyDown={onKey(["ArrowLeft"], () => change("closed"))}
        >
          {children}
        </Menu>
      )}
    </div>
  );
}
