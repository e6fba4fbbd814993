/*
 * Adds an Open Recent submenu to the File menu, with rows that open, locate or remove a file. The
 * entries and the actions come from useRecentProjects; this code sorts and cuts the list and
 * decides when the menu stays open after a click.
 */
import { use, type MouseEvent, type ReactNode } from "react";

import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";
import { CloseMenuContext } from "#interface/kit/menus/menu-context.ts";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";

import { useRecentProjects, type ProjectActions } from "../home/projects/use-recent-projects.ts";

const OPEN_RECENT_LIMIT = 8;

/**
 * An unreadable date parses to NaN, which would break the sort's comparison. It becomes 0 instead,
 * so such entries sort after those with later dates.
 */
const openedTime = ({ openedAt }: RecentFileEntry): number => Date.parse(openedAt) || 0;

export function OpenRecentSubmenu(): ReactNode {
  const [entries, actions] = useRecentProjects();
  // Covers both a list that isn't there yet and an empty one, so the separator doesn't show alone.
  if (!entries?.length) return null;
  // toSorted returns a new array, so the hook's own list keeps its order. Ten entries give the
  // newest eight, and removing one lets the ninth move up.
  const newest = entries.toSorted((a, b) => openedTime(b) - openedTime(a)).slice(0, OPEN_RECENT_LIMIT);
  return (
    <div className="kor-open-recent" role="none">
      <MenuSeparator />
      <Submenu label="Open Recent">
        {newest.map((entry) => (
          <RecentRow key={entry.path} entry={entry} actions={actions} isOnly={newest.length === 1} />
        ))}
      </Submenu>
    </div>
  );
}

interface RecentRowProps {
  readonly entry: RecentFileEntry;
  readonly actions: ProjectActions;
  /**
   * Tells the row that removing it would empty the submenu.
   */
  readonly isOnly: boolean;
}

/** For an item that is about to be disabled or removed: the menu stays open and takes over its focus. */
function stayInMenu(event: MouseEvent): void {
  // Must happen within the click handler, as preventDefault has no effect once the event is over.
  event.preventDefault();
  // Focus goes to the menu itself because the clicked button can't hold it once disabled or
  // removed.
  event.currentTarget.closest<HTMLElement>("[role=menu]")?.focus();
}

function RecentRow({ entry, actions, isOnly }: RecentRowProps): ReactNode {
  // May be absent outside a menu, hence the optional call below.
  const closeMenu = use(CloseMenuContext);
  const note = entry.missing ? " (missing)" : "";
  return (
    <div className="kor-recent-row" role="group" aria-label={entry.name}>
      <MenuItem
        disabled={entry.missing}
        title={entry.path + note}
        onClick={(event) => {
          // Here is where a missing file shows, so the menu waits for it, unless a question comes first.
          if (!projectFileStore.getState().dirty) stayInMenu(event);
          // The menu is closed by the callback given to open, not by the click, so a file found
          // missing leaves it standing.
          void actions.open(entry, () => closeMenu?.());
        }}
      >
        {entry.name + note}
      </MenuItem>
      {entry.missing && (
        <MenuItem className="kor-recent-action" onSelect={() => void actions.locate(entry)}>
          Locate…
        </MenuItem>
      )}
      <MenuItem
        className="kor-recent-action"
        onClick={(event) => {
          // After removing the last entry the whole submenu goes, so there is no menu to keep
          // focus in and the click takes its normal course.
          if (!isOnly) stayInMenu(event);
          void actions.remove(entry);
        }}
      >
        Remove
      </MenuItem>
    </div>
  );
}
