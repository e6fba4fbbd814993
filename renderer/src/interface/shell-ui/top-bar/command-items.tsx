/*
 * Turns registered commands into menu items. The registry is filtered by group and by what is
 * offered, then the current command state decides how an item looks, and a selection goes back
 * through the command runner by id. The Display submenu reuses the same list for its own group.
 */
import { Fragment, type ReactNode } from "react";

import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuHeading, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { isOffered } from "#interface/ui-modules/offered-commands.ts";
import { commandList } from "#store/commands/command-registry.ts";
import type { CommandGroup } from "#store/commands/command.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";

import { useCommandState } from "../frame/use-command-state.ts";

/** Every command of a group; one that can't run now says why. */
export function CommandGroupItems({ group }: { readonly group: CommandGroup }): ReactNode {
  const state = useCommandState();
  // Commands that aren't offered are dropped here, while offered ones that can't run stay listed
  // as disabled. The index used below for separators counts this filtered list, so the first
  // visible command never gets a separator above it.
  const commands = commandList.filter((command) => command.group === group && isOffered(command));
  if (commands.length === 0) return <MenuHeading>No commands yet</MenuHeading>;
  return commands.map((command, index) => {
    const { enabled, reason } = command.availability(state);
    return (
      <Fragment key={command.id}>
        {command.separatorBefore && index > 0 && <MenuSeparator />}
        <MenuItem
          checked={command.checked?.(state)}
          detail={command.shortcut}
          disabled={!enabled}
          title={reason}
          onSelect={() => runCommandIfEnabled(command.id)}
        >
          {command.label}
        </MenuItem>
      </Fragment>
    );
  });
}

/**
 * With no command in the display group, some() gives false, which React renders as nothing, so the
 * separator disappears too.
 */
export const DisplaySubmenu = (): ReactNode =>
  commandList.some(({ group }) => group === "display") && (
    <>
      <MenuSeparator />
      <Submenu label="Display">
        <CommandGroupItems group="display" />
      </Submenu>
    </>
  );
