/*
 * Draws the commands that fit the selection, below a button that clears it. The list is measured
 * after layout, the measurement sets a shared row count, and that count decides how many commands
 * are shown here and how many go under "More". Pressing "More" only reports the drill; the
 * remaining commands are drawn by the parent's other list, which splits at the same count.
 */
import Ellipsis from "lucide-react/icons/ellipsis";
import X from "lucide-react/icons/x";
import { useRef, type ReactNode } from "react";

import { ChromeButton, ChromeGroup, ChromeSeparator } from "#interface/kit/buttons/chrome-button.tsx";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { isDestructive, selectionColumnCommands } from "#store/commands/selection-column.ts";

import { useCommandState } from "../frame/use-command-state.ts";

import { useFittedList, useMeasuredCapacity } from "./column-capacity.ts";
import { CommandButton } from "./command-button.tsx";
import type { ColumnProps } from "./drill.ts";

/** The commands that fit what is selected. */
export function SelectionCommandsColumn({ ui, layout, onDrill }: ColumnProps): ReactNode {
  const state = useCommandState();
  // If all commands fit, none are left over. Otherwise "More" takes a row itself: with 3 rows, 4
  // commands give 2 shown and 2 left.
  const { shown, more } = useFittedList(selectionColumnCommands(state, ui));
  const list = useRef<HTMLDivElement>(null);
  // The ref sits on the list, not on the whole group, so the clear button and the separator above
  // it aren't counted as free room.
  useMeasuredCapacity(list);
  return (
    <ChromeGroup vertical>
      <ChromeButton
        icon={<X size={18} />}
        label="Deselect all"
        aria-label="Clear selection"
        tip="Clear selection (Esc)"
        layout={layout}
        onClick={() => state.clearSelection()}
      />
      {shown.length > 0 && <ChromeSeparator />}
      <div
        ref={list}
        className="kor-tools-list"
        role="toolbar"
        aria-orientation="vertical"
        aria-label="Adaptive commands for selection"
      >
        {shown.map((command, index) => (
          <CommandButton
            key={command.id}
            command={command}
            layout={layout}
            tone={isDestructive(command) ? "danger" : "default"}
            current={index === 0 && command.availability(state).recommended === true}
            onClick={() => runCommandIfEnabled(command.id)}
          />
        ))}
        {more.length > 0 && (
          <ChromeButton
            icon={<Ellipsis size={18} />}
            label="More"
            aria-label="More commands"
            tip={`More for this selection (${more.length})`}
            layout={layout}
            data-drill="more"
            onClick={() => onDrill("more")}
          />
        )}
      </div>
    </ChromeGroup>
  );
}
