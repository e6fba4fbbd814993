import { COMMAND_GROUP_ORDER as ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { DETAIL_COMMANDS, SHAPE_COMMANDS, TRANSLATE_AND_SCALE_COMMANDS } from "./draft-commands.ts";
import { PRIMITIVE_COMMANDS } from "./primitive/commands.ts";

export const MODELING_COMMANDS: NonNullable<CoreModule["commands"]> = [
  { order: ORDER.modelingFeatures, commands: SHAPE_COMMANDS },
  { order: ORDER.modelingFeaturesTail, commands: DETAIL_COMMANDS },
  { order: ORDER.primitives, commands: PRIMITIVE_COMMANDS },
  { order: ORDER.transform, commands: TRANSLATE_AND_SCALE_COMMANDS },
];
