/*
 * Draws the horizontal menu bar with arrow-key and pointer movement between menus. MenuBar owns
 * which menu is open and which button is the Tab stop, both as indexes into APP_MENUS, and BarMenu
 * reports clicks, hovers and keys back to it. Sideways keys arrive from a trigger or from an open
 * menu and end in the same move.
 */
import { useRef, useState, type KeyboardEvent, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { wrappedMove } from "#interface/kit/focus.ts";
import { anchorRect } from "#interface/kit/layers/follow-anchor.ts";
import { Menu } from "#interface/kit/menus/menu.tsx";

import { APP_MENUS } from "./app-menus.tsx";

/**
 * Both the trigger and the open menu test keys with this before handing them to moveFrom.
 */
const isSideways = (key: string): boolean => key === "ArrowLeft" || key === "ArrowRight";

/** One Tab stop, with at most one menu open. */
export function MenuBar(): ReactNode {
  const bar = useRef<HTMLDivElement>(null);
  // One index rather than a flag per menu, which is what keeps two menus from being open together.
  const [open, setOpen] = useState<number | null>(null);
  // Follows focus, so tabbing back into the bar returns to the button last focused. It starts at
  // File.
  const [tabStop, setTabStop] = useState(0);

  const moveFrom = (index: number, event: KeyboardEvent): void => {
    // The move wraps: ArrowLeft on File, index 0 of 4, gives 3, which is Help. If there is no
    // move, the index stays as it is.
    const to = wrappedMove(event.key, index, APP_MENUS.length, true) ?? index;
    event.preventDefault();
    event.stopPropagation();
    // With all menus closed just the focus moves; with one open, the neighbour opens in its place.
    if (open === null) bar.current?.querySelectorAll("button")[to]?.focus();
    else setOpen(to);
  };
  return (
    <div ref={bar} className="kor-menu-bar" role="menubar" aria-label="Main menu">
      {APP_MENUS.map(({ label, items }, index) => (
        <BarMenu
          key={label}
          label={label}
          isOpen={open === index}
          isTabStop={tabStop === index}
          setOpen={(isOpen) => setOpen((current) => (isOpen ? index : current === index ? null : current))}
          onFocus={() => setTabStop(index)}
          onHover={() => setOpen((current) => (current === null ? null : index))}
          onSideways={(event) => moveFrom(index, event)}
        >
          {items}
        </BarMenu>
      ))}
    </div>
  );
}

interface BarMenuProps {
  readonly label: string;
  readonly isOpen: boolean;
  readonly isTabStop: boolean;
  /**
   * A false clears the open index only if it is still this menu's. When the bar has moved from 0
   * to 3, a late close from menu 0 leaves menu 3 open.
   */
  readonly setOpen: (isOpen: boolean) => void;
  readonly onFocus: () => void;
  /**
   * Switches menus only while one is open; hovering over a closed bar opens nothing.
   */
  readonly onHover: () => void;
  readonly onSideways: (event: KeyboardEvent) => void;
  readonly children: ReactNode;
}

function BarMenu(props: BarMenuProps): ReactNode {
  const { label, isOpen, isTabStop, setOpen, onFocus, onHover, onSideways, children } = props;
  const trigger = useRef<HTMLButtonElement>(null);
  // ArrowDown opens the menu and is kept from scrolling the page or reaching outer key handlers.
  const takeTriggerKey = (event: KeyboardEvent): void => {
    if (isSideways(event.key)) onSideways(event);
    if (event.key !== "ArrowDown") return;
    event.preventDefault();
    event.stopPropagation();
    setOpen(true);
  };
  const takeMenuKey = (event: KeyboardEvent): void => {
    const { key, target, currentTarget } = event;
    // React passes key events from a nested submenu up to this handler. The nearest menu around
    // the target then differs from the one handling the event, and the key is left alone, so
    // arrows inside a submenu don't switch the bar's menu.
    const isInSubmenu = target instanceof Element && target.closest("[role=menu]") !== currentTarget;
    if (isSideways(key) && !isInSubmenu) onSideways(event);
  };
  return (
    <>
      <Button
        ref={trigger}
        variant="quiet"
        role="menuitem"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        tabIndex={isTabStop ? 0 : -1}
        onFocus={onFocus}
        onClick={() => setOpen(!isOpen)}
        // A finger enters just before its click, which would close the menu again.
        onPointerEnter={({ pointerType }) => pointerType !== "touch" && onHover()}
        onKeyDown={takeTriggerKey}
      >
        {label}
      </Button>
      {isOpen && (
        <Menu
          ariaLabel={label}
          triggerRef={trigger}
          placement={{ anchor: () => anchorRect(trigger.current), gap: 6 }}
          onClose={() => setOpen(false)}
          onKeyDown={takeMenuKey}
        >
          {children}
        </Menu>
      )}
    </>
  );
}
