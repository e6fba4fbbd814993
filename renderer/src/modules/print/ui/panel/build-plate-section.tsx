/*
 * Offers the steps from body to printer as a row of buttons. The buttons hold no logic: each looks
 * up a registered command by id, takes its availability from there and runs it with the document's
 * state.
 */
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { useCommandState } from "#interface/shell-ui/frame/use-command-state.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { ENABLED } from "#store/commands/command.ts";
import { documentStore } from "#store/document/document-store.ts";

/** Those without a tip are always enabled: they tell themselves what they lack. */
const ACTIONS = [
  { id: "print.placeOnPlate", label: "Place on Plate", tip: "Lay the selected flat face on the plate" },
  { id: "print.autoOrient", label: "Auto Orient", tip: "Rank orientations of the selected body" },
  { id: "file.openInSlicer", label: "Open in Slicer" },
  { id: "printers.slice", label: "Slice…", tip: "Slice with your OrcaSlicer: time and grams" },
  { id: "file.exportStlOptions", label: "Export STL…" },
];

/**
 * Reads the command state through a hook, so the buttons are enabled and disabled as it changes.
 */
export function BuildPlateSection(): ReactNode {
  const state = useCommandState();
  return (
    <section aria-label="Build plate">
      <h2 className={rightStackClasses.section}>Build plate</h2>
      <div className={rightStackClasses.bar} data-tight="">
        {ACTIONS.map(({ id, label, tip }) => {
          // A command that isn't registered leaves out its button, not the whole row.
          const command = findCommand(id);
          if (!command) return null;
          // An entry without a tip skips the command's own check, so its button can be clicked
          // even when the command would report itself unavailable.
          const { enabled, reason } = tip === undefined ? ENABLED : command.availability(state);
          // The reason for being disabled takes the place of the tip, and the tooltip also
          // describes a disabled button, or nobody could read why.
          return (
            <Tooltip key={id} content={reason ?? tip} describeDisabled contents>
              <Button
                size="small"
                style={{ flex: "1 0 30%" }}
                disabled={!enabled}
                onClick={() => command.run(documentStore.getState())}
              >
                {label}
              </Button>
            </Tooltip>
          );
        })}
      </div>
    </section>
  );
}
