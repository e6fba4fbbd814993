/*
 * Shows a button that opens and closes a menu below the same parent. The open state lives here,
 * and both the button's click and the menu's `onClose` change it. The menu and its items are
 * mounted only while it is open.
 */
import Ellipsis from "lucide-react/icons/ellipsis";
import { useRef, useState, type ReactNode } from "react";

import { IconButton } from "../buttons/icon-button.tsx";
import { anchorRect } from "../layers/follow-anchor.ts";

import { Menu } from "./menu.tsx";

interface OptionsMenuProps {
  readonly label: string;
  /** By default the button's label. */
  readonly menuLabel?: string;
  readonly className?: string;
  readonly tabIndex?: number;
  /** The menu's items. */
  readonly children: ReactNode;
}

/** The three dots of a row or a header. */
export function OptionsMenu({ label, menuLabel = label, children, ...button }: OptionsMenuProps): ReactNode {
  // Serves both as the anchor of the menu and as its trigger: a press on the button must not
  // dismiss the menu first, or the click after it would open it again.
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <IconButton
        {...button}
        ref={trigger}
        icon={Ellipsis}
        label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <Menu
          ariaLabel={menuLabel}
          triggerRef={trigger}
          placement={{ anchor: () => anchorRect(trigger.current), align: "end" }}
          onClose={() => setOpen(false)}
        >
          {children}
        </Menu>
      )}
    </>
  );
}
