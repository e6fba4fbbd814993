/*
 * Ties sketching into the core: it offers commands and API methods as plain data, and connects the
 * parts that need a call in `onInstall`. The order constants place each group among those of other
 * modules. Within the sketch group the model commands come before those of an open sketch.
 */
import { setTextOutliner } from "#interface/agent-api/features/redraw-texts.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { registerHotkeyRevertProbe } from "#store/commands/hotkey-revert.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { outlineOfText } from "./api/drawing-edits.ts";
import { SKETCH_EDITS } from "./api/edit-methods.ts";
import { SKETCH_QUERIES } from "./api/query-methods.ts";
import { MODEL_COMMANDS } from "./commands/model-commands.ts";
import { OPEN_SKETCH_COMMANDS } from "./commands/open-sketch-commands.ts";
import { sketchRevertProbe } from "./commands/revert-probe.ts";
import { bindSessionToDocument } from "./session/bind-to-document.ts";
import { settleNewDimensions } from "./session/settle-new-dimensions.ts";

export const sketchingModule: CoreModule = {
  id: "sketching",
  commands: [{ order: COMMAND_GROUP_ORDER.sketch, commands: [...MODEL_COMMANDS, ...OPEN_SKETCH_COMMANDS] }],
  api: {
    methods: [
      { order: API_ORDER.methods.sketchesList, methods: SKETCH_QUERIES },
      { order: API_ORDER.methods.sketchEdits, methods: SKETCH_EDITS },
    ],
  },
  // Importing the module calls none of these. The text outliner and the revert probe are handed
  // over as functions, so the code that receives them needs no import from sketching.
  onInstall() {
    bindSessionToDocument();
    settleNewDimensions();
    setTextOutliner(outlineOfText);
    registerHotkeyRevertProbe(sketchRevertProbe);
  },
};
