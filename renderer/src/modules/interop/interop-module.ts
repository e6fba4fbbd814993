import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { FILE_INTEROP_COMMANDS, INTEROP_COMMANDS } from "./commands.ts";
import { setInteropKernel } from "./shared-slots.ts";

/** Files of other programs: the way in and the way out. */
export const interopModule: CoreModule = {
  id: "interop",
  commands: [
    { order: COMMAND_GROUP_ORDER.fileInterop, commands: FILE_INTEROP_COMMANDS },
    { order: COMMAND_GROUP_ORDER.interop, commands: INTEROP_COMMANDS },
  ],
  install({ kernel }) {
    setInteropKernel(kernel);
  },
};
