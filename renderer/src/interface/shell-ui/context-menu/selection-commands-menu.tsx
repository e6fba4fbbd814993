/*
 * Draws the menu that opens at a point held in the UI store, and closes by setting that point to
 * null. What it offers depends on the selection: suggestions and a fixed list for a selection,
 * another fixed list without one. All of it is worked out from one snapshot of the document, taken
 * when the menu mounts.
 */
import { useState, type ReactNode } from "react";

import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { ContextMenu, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { isOffered } from "#interface/ui-modules/offered-commands.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { menuTick, type Command, type CommandGroup } from "#store/commands/command.ts";
import { contextualCommands } from "#store/commands/contextual-commands.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../ui-store.ts";

const contextSuggestionGroups: ReadonlySet<CommandGroup> = new Set(["tools", "transform", "sketch"] as const);
/**
 * Anchored at both ends, so only whole ids match: `sketch.newXY` is left out, a longer id that
 * begins with `sketch.line` is not.
 */
const contextSuggestionExclusions =
  /^sketch\.(?:line|arc|circle|rectangle|polygon|spline|trim|offset|dimension|new(?:XY|XZ|YZ))$/u;
const contextSuggestionLimit = 8;
const emptySpaceMenuCommands = [
  "view.zoomToFit",
  "view.iso",
  "select.through",
  "edit.showAll",
  "edit.invertVisibility",
  "view.saveView",
];
const bodyMenuCommands = [
  "view.lookAt",
  "edit.renameBody",
  "edit.bodyColour",
  "edit.revealInItems",
  "edit.hide",
  "modes.isolate",
  "view.zoomToSelection",
  "view.zoomToFit",
  "select.through",
  "transform.delete",
];

const close = (): void => uiStore.getState().setSelectionMenu(null);

/**
 * The limit comes after the filter, so a command that is left out uses up none of the eight
 * places. Those in `bodyMenuCommands` are dropped because the fixed list below shows them already.
 */
const suggestionsFor = (state: DocumentState): readonly Command[] =>
  contextualCommands(state)
    .filter(
      ({ id, group }) =>
        contextSuggestionGroups.has(group) && !contextSuggestionExclusions.test(id) && !bodyMenuCommands.includes(id),
    )
    .slice(0, contextSuggestionLimit);

/** Steps are selected in the History alone, where Del suppresses them. */
const keyOf = ({ id, shortcut }: Command, { selection }: DocumentState): string | undefined =>
  id === "transform.delete" && selection.some(({ kind }) => kind === "feature") ? "Shift+Del" : shortcut;

/** The context menu of the 3D view and of the panels. */
export function SelectionCommandsMenu(): ReactNode {
  const at = useSelected(uiStore, (state) => state.selectionMenu);
  // The key holds the position, so opening at another point mounts a new menu with a new snapshot
  // instead of moving the old one.
  return at && <OpenMenu key={`${at.x} ${at.y}`} {...at} />;
}

function OpenMenu({ x, y }: { readonly x: number; readonly y: number }): ReactNode {
  // The function itself is passed, and React calls it for the first render only. Entries and their
  // enabled state thus hold still while the menu is open.
  const [state] = useState(documentStore.getState);
  const hasSelection = state.selection.length > 0;
  const suggestions = hasSelection ? suggestionsFor(state) : [];
  // An id that the registry doesn't know becomes an empty array and vanishes, so the lists may
  // name commands that aren't registered.
  const fixed = (hasSelection ? bodyMenuCommands : emptySpaceMenuCommands)
    .flatMap((id) => findCommand(id) ?? [])
    .filter(isOffered);
  const itemOf = (command: Command): ReactNode => {
    const { enabled, reason } = command.availability(state);
    return (
      <MenuItem
        key={command.id}
        disabled={!enabled}
        title={enabled ? undefined : reason}
        checked={menuTick(command, state)}
        detail={keyOf(command, state)}
        onSelect={() => runCommandIfEnabled(command.id)}
      >
        {command.label}
      </MenuItem>
    );
  };
  return (
    <ContextMenu x={x} y={y} ariaLabel="Selection commands" onClose={close}>
      {suggestions.length + fixed.length === 0 && <MenuItem disabled>No commands for this selection</MenuItem>}
      {suggestions.map(itemOf)}
      {suggestions.length > 0 && fixed.length > 0 && <MenuSeparator />}
      {fixed.map(itemOf)}
    </ContextMenu>
  );
}
