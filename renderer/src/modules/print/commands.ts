/*
 * Offers the print commands and decides from the document state when each can run. Both commands
 * that move a body read the selection through the same function in their availability and in their
 * run, so what enables them is also what they act on. The work itself lies in the store functions
 * they call; a refusal carries the reason to tell.
 */
import { isPlanarFaceAt } from "#foundation/model/evaluation/find-topology.ts";
import { isMeshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Availability, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";

import { placeOnPlate, setPlacePicking, startAutoOrient } from "./store/placing.ts";
import { togglePrintMode } from "./store/print-mode.ts";
import { printStore, setStlDialogOpen } from "./store/print-store.ts";

const refused = (reason: string): Availability => ({ enabled: false, reason });

/**
 * Null means that nothing stands in the way, so callers go on with ?? to their own condition. The
 * kernel's reason comes before the active tool's.
 */
const cannotMove = (state: DocumentState): Availability | null =>
  kernelUnavailable(state) ?? (state.activeTool ? refused(TOOL_IS_ACTIVE) : null);

/** The one modelled body, or flat face of one, that is selected. */
function placeable({ selection: [item, another], evaluation }: DocumentState) {
  // An empty selection ends here too: without an item, its kind is neither body nor face.
  if (another || (item?.kind !== "body" && item?.kind !== "face") || isMeshBodyId(item.bodyId)) return null;
  return item.kind === "body" || isPlanarFaceAt(evaluation, item.bodyId, item.faceKey) ? item : null;
}

export const printCommands: readonly Command[] = [
  {
    id: "modes.print",
    label: "Printability",
    group: "modes",
    shortcut: "P",
    shortcutScope: "model",
    keywords: ["print", "3d print", "overhang", "wall thickness", "support", "analysis", "material"],
    availability: () => ({ enabled: true, recommended: printStore.getState().enabled }),
    run: togglePrintMode,
  },
  {
    id: "print.placeOnPlate",
    label: "Place on Plate",
    group: "transform",
    keywords: ["print", "lay flat", "build plate", "orient", "face down", "bed"],
    availability(state) {
      const item = placeable(state);
      // Built even without an item, but used only when there is one. A selected face ranks at 20
      // and is recommended, a body at 5.
      const offer =
        item?.kind === "face" ? { ...ENABLED, recommended: true, priority: 20 } : { ...ENABLED, priority: 5 };
      return (
        cannotMove(state) ??
        (item ? offer : refused("Select the flat face to lay on the plate (or a body, then click its face)."))
      );
    },
    run(state) {
      const item = placeable(state);
      // A face is laid down at once; a body first waits for a click on one of its faces.
      if (item?.kind === "face") placeOnPlate(item.bodyId, item.faceKey);
      else if (item) setPlacePicking(item.bodyId);
    },
  },
  {
    id: "print.autoOrient",
    label: "Auto Orient for Print",
    group: "transform",
    keywords: ["print", "orientation", "minimize overhang", "support", "build plate"],
    availability: (state) =>
      cannotMove(state) ??
      (placeable(state)?.kind === "body" ? { ...ENABLED, priority: 4 } : refused("Select one body to orient.")),
    run(state) {
      const item = placeable(state);
      if (!item) return;
      // Otherwise a pick begun by Place on Plate would still be waiting while the ranking runs.
      setPlacePicking(null);
      void startAutoOrient(item.bodyId);
    },
  },
  {
    id: "file.exportStlOptions",
    label: "Export STL…",
    group: "file",
    separatorBefore: true,
    keywords: ["export", "print", "stl", "ascii", "binary", "resolution", "triangles"],
    effect: "view",
    adaptive: false,
    panel: "print",
    availability: ({ evaluation }) => (evaluation.bodies.length > 0 ? ENABLED : refused("No bodies to export.")),
    run: () => setStlDialogOpen(true),
  },
];
