/*
 * Lists the saved camera views in the View menu, with a second list in a submenu for deleting
 * them. Both lists are built from the same rows and pass a view's index to uiStore.
 */
import type { ReactNode } from "react";

import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuHeading, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../ui-store.ts";
import { MAX_SAVED_VIEWS } from "../view-state/saved-views.ts";

export function SavedViewsSection(): ReactNode {
  const views = useSelected(uiStore, (state) => state.savedViews);
  // Without views the separator, heading and delete submenu are all left out.
  if (views.length === 0) return null;
  const { restoreView, deleteView } = uiStore.getState();
  // Two views may have one name.
  const rows = views.map(({ name, section }, index) => ({ name, index, hasSection: section?.enabled === true }));
  return (
    <>
      <MenuSeparator />
      <MenuHeading>{`Saved views (${views.length}/${MAX_SAVED_VIEWS})`}</MenuHeading>
      {rows.map(({ name, index, hasSection }) => (
        <MenuItem
          key={index}
          title={hasSection ? "Restores the camera and the section" : undefined}
          onSelect={() => restoreView(index)}
        >
          {hasSection ? `${name} · section` : name}
        </MenuItem>
      ))}
      <Submenu label="Delete saved view">
        {rows.map(({ name, index }) => (
          <MenuItem key={index} danger onSelect={() => deleteView(index)}>
            {name}
          </MenuItem>
        ))}
      </Submenu>
    </>
  );
}
