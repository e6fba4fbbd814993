/*
 * Bundles the undo history commands, the core savers of the project file and the finisher of pick
 * sessions as one module for the installer.
 */
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { finishPickSession } from "#store/commands/finish-pick-session.ts";
import { HISTORY_COMMANDS } from "#store/commands/history-commands.ts";
import { setPickSessionFinisher } from "#store/picking/pick-session-finisher.ts";
import { CORE_SAVERS } from "#store/project-file/core-savers.ts";

import type { CoreModule } from "./core-module.ts";

/** What belongs to the document itself and to no feature area. */
export const commandsModule: CoreModule = {
  id: "commands",
  commands: [{ order: COMMAND_GROUP_ORDER.history, commands: HISTORY_COMMANDS }],
  fileFormatFields: CORE_SAVERS,
  // Picking gets its finisher only on installation, through a setter and not an import.
  onInstall: () => setPickSessionFinisher(finishPickSession),
};
