/*
 * Defines the File commands for opening the model in a slicer, managing slicers, slicing with
 * OrcaSlicer and sending to Bambu Connect. Availability is worked out from the evaluation and the
 * stores, while running a command mostly opens a dialog through its store. Only opening in a
 * slicer does more: it refreshes the list of slicers first.
 */
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { type Availability, type Command, ENABLED } from "#store/commands/command.ts";

import { slicingUnavailableReason } from "./orca-access.ts";
import { sliceStore } from "./slice-store.ts";
import { slicersStore } from "./slicers-store.ts";

const COMMON = { group: "file", effect: "view", adaptive: false } as const;

/**
 * A reason why slicing can't be done at all goes before the command's own condition. In that case
 * the user isn't told to add bodies or slice first when neither would help.
 */
function slicingAvailableIf(condition: boolean, otherwise: string): Availability {
  const reason = slicingUnavailableReason();
  return reason === null ? availableIf(condition, otherwise) : { enabled: false, reason };
}

async function openInDefaultSlicer(): Promise<void> {
  const { available, refresh, open, setDialogOpen } = slicersStore.getState();
  await refresh();
  // The default is read from the store again, because refresh may have changed it. Without a
  // default the user chooses in the dialog.
  if (available && slicersStore.getState().defaultId === null) setDialogOpen(true);
  else await open();
}

export const PRINTER_COMMANDS: readonly Command[] = [
  {
    ...COMMON,
    id: "file.openInSlicer",
    label: "Open in Slicer",
    keywords: ["print", "slicer", "bambu", "orca", "prusa", "cura", "3mf", "send"],
    // Looks at bodies only and not at slicers.
    availability: ({ evaluation }) => availableIf(evaluation.bodies.length > 0, "No bodies to print."),
    run: () => void openInDefaultSlicer(),
  },
  {
    ...COMMON,
    id: "file.slicers",
    label: "Slicers…",
    keywords: ["print", "slicer", "settings", "bambu", "orca", "prusa", "cura"],
    // Always on, so that slicers can be managed even with an empty model.
    availability: () => ENABLED,
    run: () => slicersStore.getState().setDialogOpen(true),
  },
  {
    ...COMMON,
    id: "printers.slice",
    label: "Slice with OrcaSlicer…",
    keywords: ["print", "slice", "slicer", "gcode", "g-code", "orca", "print time", "filament"],
    availability: ({ evaluation }) => slicingAvailableIf(evaluation.bodies.length > 0, "No bodies to slice."),
    run: () => sliceStore.getState().setDialogOpen(true),
  },
  {
    ...COMMON,
    id: "printers.bambuConnect",
    label: "Send to Bambu Connect…",
    keywords: ["print", "bambu", "bambu connect", "send", "printer", "gcode.3mf"],
    // Needs a finished slice, not bodies: `last` is null until one succeeds and again after
    // another project is opened.
    availability: () =>
      slicingAvailableIf(sliceStore.getState().last !== null, "Slice the model with OrcaSlicer first."),
    run: () => sliceStore.getState().setBambuOpen(true),
  },
];
