/*
 * Adds the printers' commands and API methods to the store's modules, and on install starts to
 * follow changes of project, so that no slice outlives its project.
 */
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { SLICER_METHODS } from "./api/slicer-methods.ts";
import { PRINTER_COMMANDS } from "./commands.ts";
import { followDocument } from "./slice-store.ts";

export const printersModule: CoreModule = {
  id: "printers",
  commands: [{ order: COMMAND_GROUP_ORDER.printers, commands: PRINTER_COMMANDS }],
  api: { methods: [{ order: API_ORDER.methods.printers, methods: SLICER_METHODS }] },
  // The function that would end the following is dropped, so it goes on from here.
  install: () => void followDocument(),
};
