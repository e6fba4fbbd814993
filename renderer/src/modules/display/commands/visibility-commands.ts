/*
 * Hides, shows and selects parts of the model, and opens the visualization workspace and the
 * capture of images. Hidden bodies are ids in one list of the document, whereas each reference
 * mesh carries its own flag; hiding and showing therefore work in two passes, one for each kind.
 * The two visualization commands go through `openVisualization`, and capturing then opens the
 * export dialog as well.
 */
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { selectedOfKind, selectedWholeBodyIds } from "#store/tools/selected-references.ts";

import { openVisualization } from "../visualization/workspace.ts";

const selectedMeshIds = (state: DocumentState): readonly string[] =>
  selectedOfKind(state, "mesh").map(({ meshId }) => meshId);

const hiddenMeshIds = ({ referenceMeshes }: DocumentState): readonly string[] =>
  referenceMeshes.filter(({ hidden }) => hidden).map(({ id }) => id);

/** What of the model is seen, and in what light. */
export const VISIBILITY_COMMANDS: readonly Command[] = [
  {
    id: "edit.hide",
    label: "Hide",
    group: "edit",
    separatorBefore: true,
    effect: "view",
    keywords: ["visibility", "invisible"],
    // The two counts are added, so a selection of reference meshes alone is enough.
    availability: (state) =>
      availableIf(selectedWholeBodyIds(state).length + selectedMeshIds(state).length > 0, "Select a body to hide."),
    run(state) {
      state.hideBodies(selectedWholeBodyIds(state));
      for (const id of selectedMeshIds(state)) state.setReferenceMeshHidden(id, true);
    },
  },
  {
    id: "edit.showAll",
    label: "Show all",
    group: "edit",
    effect: "view",
    keywords: ["visibility", "unhide"],
    // Isolated bodies don't count: those that isolating leaves out of view are not in
    // `hiddenBodyIds`, and `modes.isolate` brings them back.
    availability: (state) =>
      availableIf(state.hiddenBodyIds.length + hiddenMeshIds(state).length > 0, "Nothing hidden."),
    run(state) {
      state.showAllBodies();
      for (const id of hiddenMeshIds(state)) state.setReferenceMeshHidden(id, false);
    },
  },
  {
    id: "edit.selectAllBodies",
    label: "Select all bodies",
    group: "edit",
    shortcut: "Ctrl+A",
    shortcutScope: "model",
    effect: "view",
    keywords: ["selection"],
    availability: ({ evaluation }) => availableIf(evaluation.bodies.length > 0, "No bodies in the document."),
    // Takes the evaluated bodies without a filter, so hidden ones are selected too.
    run: (state) => state.setSelection(state.evaluation.bodies.map(({ id }) => ({ kind: "body", bodyId: id }))),
  },
  {
    id: "display.visualization",
    label: "Visualization…",
    group: "display",
    keywords: [
      "visualize",
      "visualization",
      "materials",
      "material library",
      "render",
      "environment",
      "lights",
      "ground",
      "depth of field",
      "appearance",
      "glass",
      "metal",
      "wood",
    ],
    // Can be run at any time. Only a body or face selected in the visualized mode raises it; edges
    // alone, or the same face in another mode, leave it plain.
    availability({ selection, viewState }) {
      const hasSurfaces = selection.some(({ kind }) => kind === "body" || kind === "face");
      return hasSurfaces && viewState.displayMode === "visualized"
        ? { enabled: true, recommended: true, priority: 3 }
        : { enabled: true };
    },
    // The wrapper keeps the document state, which `run` receives, out of the parameter where
    // `openVisualization` takes a tab, such as "environment" below.
    run: () => openVisualization(),
  },
  {
    id: "display.capture",
    label: "Capture Image…",
    group: "display",
    keywords: ["capture", "render", "image", "png", "depth of field", "visualization", "clean"],
    adaptive: false,
    availability: ({ evaluation }) => availableIf(evaluation.bodies.length > 0, "There is nothing to capture yet."),
    run({ viewState }) {
      // Opening the workspace is what changes the mode to visualized, so it is skipped when that
      // mode is already on; the workspace and its tab then stay as they are.
      if (viewState.displayMode !== "visualized") openVisualization("environment");
      // The second true asks for capture mode, which `file.exportImage` leaves out.
      viewDialogStore.getState().setExportImageOpen(true, true);
    },
  },
];
