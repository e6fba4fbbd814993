/*
 * Presents the exploded view to the application core as one record: file field, commands, path
 * check, panel state and API. Most of it is plain data; the two install hooks are what has
 * effects. One registers the transform source and starts what follows the document, the other
 * hands the kernel to the tasks.
 */
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { EXPLODE_DEFS } from "./api/explode-schemas.ts";
import { TASK_METHODS } from "./api/task-methods.ts";
import { VIDEO_METHODS } from "./api/video-methods.ts";
import { VIEW_METHODS } from "./api/view-methods.ts";
import { EXPLODE_COMMANDS } from "./commands.ts";
import { EXPORT_COMMANDS } from "./dialogs/export-commands.ts";
import { keepDirectionsWithParts } from "./edits/keep-directions.ts";
import { explodeTransformSource } from "./evaluation/explode-source.ts";
import { explodePanelSlice } from "./explode-panel-slice.ts";
import { explodeFileSaver } from "./explode-saver.ts";
import { startExplodeUiReset } from "./explode-ui-store.ts";
import { explodePathCheck } from "./path-check/explode-path-check.ts";
import { keepPlaybackWithDocument } from "./playback/playback-store.ts";
import { setExplodeKernel } from "./tasks/task-model.ts";

/**
 * The three method tables are spread into one object, so their names must differ: of two equal
 * names only the later method would remain.
 */
export const explodeModule: CoreModule = {
  id: "explode",
  fileFormatFields: [explodeFileSaver],
  commands: [{ order: COMMAND_GROUP_ORDER.explode, commands: [...EXPLODE_COMMANDS, ...EXPORT_COMMANDS] }],
  checkKinds: [explodePathCheck],
  storeSlice: explodePanelSlice,
  api: {
    methods: [{ order: API_ORDER.methods.explode, methods: { ...VIEW_METHODS, ...TASK_METHODS, ...VIDEO_METHODS } }],
    defs: [{ order: API_ORDER.defs.explode, defs: EXPLODE_DEFS }],
  },
  onInstall() {
    // Lets requests of kind "explode" reach the provider.
    registerBodyTransformSource(explodeTransformSource);
    keepPlaybackWithDocument();
    keepDirectionsWithParts();
    // The function this returns is not kept here.
    startExplodeUiReset();
  },
  install: ({ kernel }) => setExplodeKernel(kernel),
};
