import type { Command } from "#store/commands/command.ts";

/** They stand beside the commands of the project file. */
export const FILE_INTEROP_COMMANDS: readonly Command[] = [];

export const INTEROP_COMMANDS: readonly Command[] = [];
