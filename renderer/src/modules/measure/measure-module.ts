import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { MEASURE_COMMAND } from "./commands.ts";

export const measureModule: CoreModule = {
  id: "measure",
  commands: [{ order: COMMAND_GROUP_ORDER.measure, commands: [MEASURE_COMMAND] }],
};
