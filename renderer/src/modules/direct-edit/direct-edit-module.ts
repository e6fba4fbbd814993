/*
 * Registers direct editing with the store: its commands, the request schemas of its feature kinds,
 * its draft tools and the pick plan for replacing faces. The order constants place the commands
 * and kinds among the other contributions.
 */
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { directEditCommands } from "./commands.ts";
import { deleteFaceDraftTool } from "./delete-face.ts";
import { directEditFeatureSchemas } from "./feature-schemas.ts";
import { moveEdgeDraftTool } from "./move-edge.ts";
import { moveFaceDraftTool } from "./move-face/tool.ts";
import { offsetFaceDraftTool } from "./offset-face/tool.ts";
import { replaceFacePickPlan } from "./replace-face/pick-plan.ts";
import { replaceFaceDraftTool } from "./replace-face/tool.ts";

/**
 * The delete and move edge tools repeat this id in their own `module` field.
 */
export const directEditModule: CoreModule = {
  id: "direct-edit",
  commands: [{ order: COMMAND_GROUP_ORDER.directEdit, commands: directEditCommands }],
  api: { featureKinds: [{ order: API_ORDER.featureKinds.directEdit, kinds: directEditFeatureSchemas }] },
  draftTools: [offsetFaceDraftTool, deleteFaceDraftTool, moveEdgeDraftTool, moveFaceDraftTool, replaceFaceDraftTool],
  pickPlans: { "tools.replaceFace": replaceFacePickPlan },
};
