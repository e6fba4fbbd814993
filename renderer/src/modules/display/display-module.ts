/*
 * Declares what display adds to the program's core: commands, API methods, a saver for project
 * files and a function to run on installation. The shared order tables place each set among the
 * others, independent of its place in this list. `SECTION_VIEW_COMMANDS` thus takes its place with
 * the display commands, while `SECTION_COMMANDS` has an order of its own.
 */
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { VIEW_METHODS } from "./api/view-methods.ts";
import { VISUALIZATION_METHODS } from "./api/visualization-methods.ts";
import { DISPLAY_COMMANDS } from "./commands/display-commands.ts";
import { SECTION_COMMANDS, SECTION_VIEW_COMMANDS } from "./commands/section-commands.ts";
import { VISIBILITY_COMMANDS } from "./commands/visibility-commands.ts";
import { displayViewSaver, registerDisplayParts } from "./display-view-saver.ts";

export const displayModule: CoreModule = {
  id: "display",
  commands: [
    { order: COMMAND_GROUP_ORDER.display, commands: [...DISPLAY_COMMANDS, ...SECTION_VIEW_COMMANDS] },
    { order: COMMAND_GROUP_ORDER.section, commands: SECTION_COMMANDS },
    { order: COMMAND_GROUP_ORDER.visibility, commands: VISIBILITY_COMMANDS },
  ],
  api: {
    methods: [
      { order: API_ORDER.methods.view, methods: VIEW_METHODS },
      { order: API_ORDER.methods.visualization, methods: VISUALIZATION_METHODS },
    ],
  },
  fileFormatFields: [displayViewSaver],
  onInstall: registerDisplayParts,
};
