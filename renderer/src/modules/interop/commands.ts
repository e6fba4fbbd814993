/*
 * Gathers the commands for importing, exporting, converting meshes and recording sources into two
 * lists, so that each list can be placed on its own.
 */
import type { Command } from "#store/commands/command.ts";

import { EXPORT_COMMANDS, EXPORT_STEP_COMMAND } from "./exports/export-commands.ts";
import { IMPORT_ANY, IMPORT_DRAWING, IMPORT_IGES, IMPORT_STEP, IMPORT_STL } from "./imports/import-commands.ts";
import { MESH_TO_SOLID } from "./mesh-to-solid/mesh-to-solid-command.ts";
import { SOURCE_AND_LICENCE } from "./source-and-licence/source-command.ts";

/** They stand beside the commands of the project file. */
export const FILE_INTEROP_COMMANDS: readonly Command[] = [EXPORT_STEP_COMMAND, IMPORT_STEP, IMPORT_STL];

/**
 * STEP and STL import stand in the list above and are left out here.
 */
export const INTEROP_COMMANDS: readonly Command[] = [
  IMPORT_ANY,
  IMPORT_DRAWING,
  IMPORT_IGES,
  ...EXPORT_COMMANDS,
  MESH_TO_SOLID,
  SOURCE_AND_LICENCE,
];
