/*
 * Puts the app menus, command search and the project sidebar toggle behind a single button, for
 * the compact top bar. The button toggles local state, and while that is true a menu anchored to
 * the button is mounted. The submenus come from APP_MENUS, so they match those of the menu bar.
 */
import MenuIcon from "lucide-react/icons/menu";
import { useRef, useState, type ReactNode } from "react";

import { ChromeButton, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { anchorRect } from "#interface/kit/layers/follow-anchor.ts";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { Menu, MenuHeading, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { toggleProjectSidebar } from "../sidebar/toggle-sidebar.ts";

import { APP_MENUS } from "./app-menus.tsx";

interface CompactAppMenuProps {
  /**
   * Affects the trigger button alone; the menu looks the same in both layouts.
   */
  readonly layout: ChromeLayout;
  /** Why the project sidebar can't be shown. */
  readonly sidebarBlocked: string | undefined;
  /**
   * Runs when the search item is selected; the owner of the top bar decides what opening search
   * means.
   */
  readonly onOpenSearch: () => void;
}

/** The whole top bar behind one button. */
export function CompactAppMenu({ layout, sidebarBlocked, onOpenSearch }: CompactAppMenuProps): ReactNode {
  // Heads the menu, because the compact bar has no room of its own for the project name.
  const name = useSelected(documentStore, (state) => state.projectName);
  // Shared by the button and the menu: the menu gets it as its trigger, and the anchor callback
  // measures it when called, so the placement follows the button's current position.
  const trigger = useRef<HTMLButtonElement>(null);
  // Drives aria-expanded, the button's current look and the mounting of the menu together, so the
  // three can't disagree.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <ChromeButton
        ref={trigger}
        icon={<MenuIcon size={18} />}
        label="Menu"
        aria-label="App menu"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        tip="File, Edit, View, Help, Search"
        layout={layout}
        current={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <Menu
          ariaLabel="App menu"
          triggerRef={trigger}
          placement={{ anchor: () => anchorRect(trigger.current), gap: 6 }}
          onClose={() => setOpen(false)}
        >
          <MenuHeading>{name}</MenuHeading>
          {APP_MENUS.map(({ label, items }) => (
            <Submenu key={label} label={label}>
              {items}
            </Submenu>
          ))}
          <MenuSeparator />
          <MenuItem onSelect={onOpenSearch}>Search commands</MenuItem>
          <MenuItem
            disabled={sidebarBlocked !== undefined}
            title={sidebarBlocked}
            onSelect={() => toggleProjectSidebar()}
          >
            Workspaces
          </MenuItem>
        </Menu>
      )}
    </>
  );
}
