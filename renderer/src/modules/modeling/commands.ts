/*
 * Collects the modeling commands into one list for the module, where each entry pairs some
 * commands with a place from the shared group order. The commands themselves are defined beside
 * their tools.
 */
import { COMMAND_GROUP_ORDER as ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { BOOLEAN_COMMANDS } from "./boolean/tool.ts";
import { deleteCommand } from "./delete-command.ts";
import { DETAIL_COMMANDS, SHAPE_COMMANDS, TRANSLATE_AND_SCALE_COMMANDS } from "./draft-commands.ts";
import { BLEND_COMMANDS, BLEND_RULE_COMMANDS } from "./edge-blend/tool.ts";
import { extrudeCommand } from "./extrude/tool.ts";
import { moveCommand } from "./move/tool.ts";
import { PRIMITIVE_COMMANDS } from "./primitive/commands.ts";
import { shellCommand } from "./shell/tool.ts";

/**
 * A command added to one of the spread or named arrays appears here by itself; a single one, such
 * as `shellCommand`, has to be listed by hand. Delete stands with the transforms, matching its own
 * `group`.
 */
export const MODELING_COMMANDS: NonNullable<CoreModule["commands"]> = [
  { order: ORDER.modelingTools, commands: [extrudeCommand, ...BLEND_COMMANDS, shellCommand] },
  { order: ORDER.blendRules, commands: BLEND_RULE_COMMANDS },
  { order: ORDER.modelingFeatures, commands: SHAPE_COMMANDS },
  { order: ORDER.modelingFeaturesTail, commands: DETAIL_COMMANDS },
  { order: ORDER.primitives, commands: PRIMITIVE_COMMANDS },
  { order: ORDER.booleans, commands: BOOLEAN_COMMANDS },
  { order: ORDER.transform, commands: [moveCommand, ...TRANSLATE_AND_SCALE_COMMANDS, deleteCommand] },
];
