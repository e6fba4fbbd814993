/*
 * Pairs an ellipsis button with a menu of the caller's items. The open flag lives here: the button
 * toggles it, the menu is mounted while it is true, and the menu's onClose clears it.
 */
import Ellipsis from "lucide-react/icons/ellipsis";
import { useRef, useState, type ReactNode } from "react";

import { anchorRect } from "#interface/kit/follow-anchor.ts";
import { IconButton } from "#interface/kit/icon-button.tsx";
import { Menu } from "#interface/kit/menu.tsx";

interface MoreMenuProps {
  /**
   * Names the button, while menuLabel names the menu that it opens.
   */
  readonly buttonLabel: string;
  readonly menuLabel: string;
  /** The items. */
  readonly children: ReactNode;
}

/** The button at the end of a project or folder, with its menu. */
export function MoreMenu({ buttonLabel, menuLabel, children }: MoreMenuProps): ReactNode {
  // Serves the menu both as its trigger and as its anchor. The anchor is passed as a function, so
  // the button's place is read when asked for and not fixed at render.
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <IconButton
        ref={button}
        icon={Ellipsis}
        label={buttonLabel}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <Menu
          ariaLabel={menuLabel}
          triggerRef={button}
          placement={{ anchor: () => anchorRect(button.current), align: "end" }}
          onClose={() => setIsOpen(false)}
        >
          {children}
        </Menu>
      )}
    </>
  );
}
