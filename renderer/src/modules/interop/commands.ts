import type { Command } from "#store/commands/command.ts";

import { EXPORT_COMMANDS, EXPORT_STEP_COMMAND } from "./exports/export-commands.ts";

/** They stand beside the commands of the project file. */
export const FILE_INTEROP_COMMANDS: readonly Command[] = [EXPORT_STEP_COMMAND];

export const INTEROP_COMMANDS: readonly Command[] = [...EXPORT_COMMANDS];
