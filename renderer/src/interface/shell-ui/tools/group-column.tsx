/*
 * Draws two levels of the tools column: the groups, and the commands of the one list that is open.
 * A press on a group reports its id through onDrill, and the parent answers by passing that id as
 * the drill; null leads back. The "more" list isn't a group but the tail of the selection's
 * commands, cut at the same row count as the selection column uses.
 */
import ChevronLeft from "lucide-react/icons/chevron-left";
import { createElement, Fragment, type ReactNode } from "react";

import { ChromeButton, ChromeGroup, ChromeSeparator } from "#interface/kit/buttons/chrome-button.tsx";
import { isCoveredByDialog, useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { GROUP_ICONS } from "#interface/ui-modules/built-in-icons.ts";
import { commandList } from "#store/commands/command-registry.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { isDestructive, selectionColumnCommands } from "#store/commands/selection-column.ts";
import { commandVisibleInState } from "#store/commands/ui-state.ts";

import { useCommandState } from "../frame/use-command-state.ts";

import { useFittedList } from "./column-capacity.ts";
import { CommandButton } from "./command-button.tsx";
import { TOOLS_COLUMN_GROUPS, type ColumnProps, type Drill } from "./drill.ts";

/** The groups that have commands. */
export function ToolsColumnRoot({ layout, onDrill }: ColumnProps): ReactNode {
  // A group shows up as soon as one registered command names it, even if that command is hidden or
  // disabled at the moment.
  const groups = TOOLS_COLUMN_GROUPS.filter(({ id }) => commandList.some(({ group }) => group === id));
  if (groups.length === 0) return null;
  return (
    <ChromeGroup vertical role="toolbar" aria-orientation="vertical" aria-label="Main tools">
      {groups.map(({ id, label }) => (
        <ChromeButton
          key={id}
          icon={createElement(GROUP_ICONS[id], { size: 18 })}
          label={label}
          layout={layout}
          data-drill={id}
          onClick={() => onDrill(id)}
        />
      ))}
    </ChromeGroup>
  );
}

/** The commands of the list that is open, under the way back. */
export function ToolsColumnDrill({ ui, layout, onDrill, drill }: ColumnProps & { readonly drill: Drill }): ReactNode {
  const state = useCommandState();
  // Returns false instead of closing the list while a dialog covers the column.
  useEscapeHandler("menu", () => (isCoveredByDialog() ? false : onDrill(null)));
  const isMore = drill === "more";
  // The hook is called for groups too, with an empty list, because hooks can't be conditional. For
  // "more" it yields what the selection column left out: with 9 rows and 12 commands, 8 are shown
  // there and the last 4 here.
  const { more } = useFittedList(isMore ? selectionColumnCommands(state, ui) : []);
  // Commands of a group are filtered by visibility only; those that can't run stay in the list,
  // disabled and with their reason.
  const commands = isMore
    ? more
    : commandList.filter(({ group, when }) => group === drill && commandVisibleInState(when, ui));
  // "more" isn't among the groups, so the search finds nothing and the title falls back to "More".
  const title = TOOLS_COLUMN_GROUPS.find(({ id }) => id === drill)?.label ?? "More";
  return (
    <ChromeGroup
      vertical
      role="toolbar"
      aria-orientation="vertical"
      aria-label={isMore ? "More commands for selection" : `${title} commands`}
    >
      <ChromeButton
        className="kor-tools-head"
        icon={<ChevronLeft size={18} />}
        label={title}
        aria-label={`Close ${title}`}
        tip={layout === "icon" ? `Close ${title} (Esc)` : "Back (Esc)"}
        layout={layout}
        onClick={() => onDrill(null)}
      />
      <ChromeSeparator />
      <div className="kor-tools-list">
        {commands.map((command, index) => {
          const { enabled, reason } = command.availability(state);
          return (
            <Fragment key={command.id}>
              {command.separatorBefore && index > 0 && <ChromeSeparator />}
              <CommandButton
                command={command}
                layout={layout}
                tone={isMore && isDestructive(command) ? "danger" : "default"}
                disabled={!enabled}
                reason={enabled ? undefined : reason}
                current={command.checked?.(state) === true}
                onClick={() => {
                  // The list closes with each command run from it, so the column is back at its
                  // upper level afterwards.
                  onDrill(null);
                  runCommandIfEnabled(command.id);
                }}
              />
            </Fragment>
          );
        })}
      </div>
    </ChromeGroup>
  );
}
