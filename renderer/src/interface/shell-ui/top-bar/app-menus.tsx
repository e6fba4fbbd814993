/*
 * Holds the shared definition of the File, Edit, View and Help menus, from which both the menu bar
 * and the compact app menu are drawn, so a change here shows in both.
 */
import type { ReactNode } from "react";

import { CommandGroupItems, DisplaySubmenu } from "./command-items.tsx";
import { HelpMenuItems } from "./help-menu-items.tsx";
import { OpenRecentSubmenu } from "./open-recent-submenu.tsx";
import { SavedViewsSection } from "./saved-views-section.tsx";

export interface AppMenu {
  /**
   * Serves as the React key in both places, so labels must be unique.
   */
  readonly label: string;
  /**
   * An element made once at module load; its components still read their stores when mounted.
   */
  readonly items: ReactNode;
}

/** The menus of the menu bar, which are the submenus of a phone's app menu. */
export const APP_MENUS: readonly AppMenu[] = [
  {
    label: "File",
    items: (
      <>
        <CommandGroupItems group="file" />
        <OpenRecentSubmenu />
      </>
    ),
  },
  { label: "Edit", items: <CommandGroupItems group="edit" /> },
  {
    label: "View",
    items: (
      <>
        <CommandGroupItems group="view" />
        <DisplaySubmenu />
        <SavedViewsSection />
      </>
    ),
  },
  { label: "Help", items: <HelpMenuItems /> },
];
