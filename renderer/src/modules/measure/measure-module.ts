import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { MEASURE_COMMAND } from "./commands.ts";
import { startComparing } from "./compare/compare-actions.ts";
import { COMPARE_MESH_COMMAND } from "./compare/compare-command.ts";
import { COMPARE_MESH_METHOD } from "./compare/compare-method.ts";
import { meshDeviationCheck } from "./compare/mesh-deviation-check.ts";

export const measureModule: CoreModule = {
  id: "measure",
  commands: [
    { order: COMMAND_GROUP_ORDER.measureTools, commands: [COMPARE_MESH_COMMAND] },
    { order: COMMAND_GROUP_ORDER.measure, commands: [MEASURE_COMMAND] },
  ],
  api: { methods: [{ order: API_ORDER.methods.measure, methods: { "measure.compareMesh": COMPARE_MESH_METHOD } }] },
  checkKinds: [meshDeviationCheck],
  install: startComparing,
};
