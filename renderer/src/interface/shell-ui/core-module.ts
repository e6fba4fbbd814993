/*
 * Gathers the window's commands, store slice and file fields into one module description, and
 * connects the store layer to the interface on install. The store's channels take their handlers
 * through setters, so the dependency runs from the interface to the store. Notices and camera
 * messages then end in the UI store, and project file actions in the interface's own
 * implementation.
 */
import { projectFileActions } from "#interface/project-file/project-file-actions.ts";
import { setCameraCommandSink } from "#store/camera-channel.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";
import { setNotifier } from "#store/notices.ts";
import { setProjectFileActions } from "#store/project-file/project-file-actions.ts";

import { CAMERA_COMMANDS } from "./commands/camera-commands.ts";
import { FILE_COMMANDS } from "./commands/file-commands.ts";
import { PANEL_COMMANDS } from "./commands/panel-commands.ts";
import { SAVE_VIEW_COMMAND } from "./commands/save-view-command.ts";
import { SELECTION_COMMANDS } from "./commands/selection-commands.ts";
import { THEME_COMMANDS } from "./commands/theme-commands.ts";
import { VIEW_COMMANDS } from "./commands/view-commands.ts";
import { MERGE_HISTORY_COMMAND } from "./merge-history/merge-command.ts";
import { MERGE_HISTORY_API } from "./merge-history/merge-method.ts";
import { mergeSlice } from "./merge-history/merge-slice.ts";
import { uiStore } from "./ui-store.ts";
import { savedViewsSaver } from "./view-state/saved-views-saver.ts";
import { registerViewStateParts } from "./view-state/view-state-parts.ts";
import { workspaceSaver } from "./view-state/workspace-saver.ts";

/**
 * Five sources share one place in the group order, so their sequence here is the sequence within
 * that entry.
 */
const WORKSPACE_COMMANDS = [
  ...SELECTION_COMMANDS,
  ...CAMERA_COMMANDS,
  ...THEME_COMMANDS,
  SAVE_VIEW_COMMAND,
  ...PANEL_COMMANDS,
];

/** What belongs to the window and to no feature area: views, files and panels. */
export const shellUiCoreModule: CoreModule = {
  id: "shell-ui",
  commands: [
    { order: COMMAND_GROUP_ORDER.view, commands: VIEW_COMMANDS },
    { order: COMMAND_GROUP_ORDER.workspace, commands: WORKSPACE_COMMANDS },
    { order: COMMAND_GROUP_ORDER.file, commands: FILE_COMMANDS },
    { order: COMMAND_GROUP_ORDER.history, commands: [MERGE_HISTORY_COMMAND] },
  ],
  api: MERGE_HISTORY_API,
  storeSlice: mergeSlice,
  fileFormatFields: [savedViewsSaver, workspaceSaver],
  // Nothing is connected on import; the setters run when the module is installed. `notify` and
  // `sendCamera` are read from the UI store once, at that moment, so a function put in their place
  // later would not be reached.
  onInstall() {
    registerViewStateParts();
    setNotifier(uiStore.getState().notify);
    setCameraCommandSink(uiStore.getState().sendCamera);
    setProjectFileActions(projectFileActions);
  },
};
