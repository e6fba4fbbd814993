/*
 * Declares the export commands of the file menu group, each with a check of whether it can run and
 * an action. Most actions only open a dialog through the export store; OBJ is exported at once.
 * The checks read the document state they are given and name a reason when there is nothing to
 * export.
 */
import { exportModel } from "#interface/model-export/export-model.ts";
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { runExport } from "#interface/shell-ui/commands/file-commands.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Availability, Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { igesAvailability } from "../interop-kernel.ts";

import { drawingExportSource } from "./drawing-source.ts";
import { showExportDialog } from "./export-store.ts";

const NO_BODIES = "There are no bodies to export.";

/**
 * One body or one visible reference mesh is enough; hidden meshes alone are not.
 */
const meshesAvailability = ({ evaluation, referenceMeshes }: DocumentState): Availability =>
  availableIf(evaluation.bodies.length > 0 || referenceMeshes.some(({ hidden }) => !hidden), NO_BODIES);

/**
 * The keywords are split at single spaces: "iges igs" becomes "export", "iges" and "igs". Two
 * spaces in a row would add an empty keyword.
 */
const exportCommand = (id: string, label: string, keywords: string) =>
  ({ id, label, group: "file", effect: "view", keywords: ["export", ...keywords.split(" ")] }) as const;

export const EXPORT_STEP_COMMAND: Command = {
  ...exportCommand("file.exportStep", "Export STEP…", "step cad assembly ap214 ap242"),
  // A missing kernel is reported before missing bodies, since the second check runs only if the
  // first has no objection.
  availability: (state) =>
    kernelUnavailable(state) ?? availableIf(state.evaluation.bodies.length > 0, "No bodies to export."),
  run: () => showExportDialog("step"),
};

export const EXPORT_COMMANDS: readonly Command[] = [
  {
    ...exportCommand(
      "file.exportDxf",
      "Export Drawing…",
      "dxf dwg svg pdf autocad drawing sketch face outline laser cnc 2d",
    ),
    separatorBefore: true,
    // Asks the same function that the export uses later, so the command and the export agree on
    // what can be drawn.
    availability: (state) => availableIf(drawingExportSource(state) !== null, "Select a sketch or a planar face."),
    run: () => showExportDialog("drawing"),
  },
  {
    ...exportCommand("file.exportIges", "Export IGES…", "iges igs"),
    adaptive: false,
    availability(state) {
      const iges = igesAvailability(state, "write");
      // When IGES can't be written, its own answer is returned as it is, so the user reads that
      // reason and not the one about bodies.
      return iges.enabled ? availableIf(state.evaluation.bodies.length > 0, NO_BODIES) : iges;
    },
    run: () => showExportDialog("iges"),
  },
  {
    ...exportCommand("file.exportObj", "Export OBJ", "obj wavefront mesh render visualization blender"),
    adaptive: false,
    availability: meshesAvailability,
    // No dialog comes first, and the promise is dropped on purpose because `run` has nothing to
    // wait for.
    run: () => void runExport("obj", () => exportModel("obj")),
  },
  {
    ...exportCommand(
      "file.exportModel",
      "Export Model…",
      "urdf srdf sdf robot ros moveit gazebo glb gltf usdz ar stl 3mf obj ply mesh zip units resolution materials render",
    ),
    adaptive: false,
    availability: meshesAvailability,
    run: () => showExportDialog("model"),
  },
];
