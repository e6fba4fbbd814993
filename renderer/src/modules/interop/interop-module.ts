import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { DRAWING_EXPORT_METHODS } from "./api/export-drawings.ts";
import { FORMAT_METHODS } from "./api/formats.ts";
import { FILE_INTEROP_COMMANDS, INTEROP_COMMANDS } from "./commands.ts";
import { setInteropKernel } from "./shared-slots.ts";

/** Files of other programs: the way in and the way out. */
export const interopModule: CoreModule = {
  id: "interop",
  commands: [
    { order: COMMAND_GROUP_ORDER.fileInterop, commands: FILE_INTEROP_COMMANDS },
    { order: COMMAND_GROUP_ORDER.interop, commands: INTEROP_COMMANDS },
  ],
  api: { methods: [{ order: API_ORDER.methods.interop, methods: { ...FORMAT_METHODS, ...DRAWING_EXPORT_METHODS } }] },
  install({ kernel }) {
    setInteropKernel(kernel);
  },
};
