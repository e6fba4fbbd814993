/*
 * Plugs the print features into the program's core: commands, API methods, check kinds and the
 * saved field for ignored findings. Registrations that need no kernel happen in onInstall, while
 * install hands over the kernel and starts watching the document. The print store is the state
 * they share.
 */
import type { Count } from "#foundation/basics/text/count-text.ts";
import { registerProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import { registerMergeLoss } from "#interface/shell-ui/merge-history/not-kept.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { registerHotkeyRevertProbe, type HotkeyRevertProbe } from "#store/commands/hotkey-revert.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { PRINT_METHODS } from "./api/print-methods.ts";
import { PRINT_SETTINGS_DEF } from "./api/print-specs.ts";
import { printCheckKinds } from "./checks/print-check-kinds.ts";
import { printCommands } from "./commands.ts";
import { IGNORED_FIELD, ignoredSaver } from "./store/ignored-field.ts";
import { setPrintMode } from "./store/print-mode.ts";
import { printStore } from "./store/print-store.ts";
import { watchDocument } from "./store/watch-document.ts";
import { analyzeInWorkers } from "./worker/client.ts";

/**
 * Remembers whether the mode was on when the probe is made; changed and revert both compare with
 * or go back to that moment, so a new probe is needed for each key press.
 */
function printModeProbe(): HotkeyRevertProbe {
  const { enabled } = printStore.getState();
  return {
    changed: () => printStore.getState().enabled !== enabled,
    revertible: () => true,
    revert: () => setPrintMode(enabled),
  };
}

const ignoredFindings = (): Count => [printStore.getState().ignored.length, "ignored print finding"];

export const printModule: CoreModule = {
  id: "print",
  commands: [{ order: COMMAND_GROUP_ORDER.print, commands: printCommands }],
  api: {
    methods: [{ order: API_ORDER.methods.print, methods: PRINT_METHODS }],
    defs: [{ order: API_ORDER.defs.printSettings, defs: { PrintSettings: PRINT_SETTINGS_DEF } }],
  },
  fileFormatFields: [ignoredSaver],
  checkKinds: printCheckKinds,
  onInstall() {
    registerProjectFileField(IGNORED_FIELD);
    registerHotkeyRevertProbe(printModeProbe);
    registerMergeLoss(ignoredFindings);
  },
  install({ kernel, workers }) {
    if (workers) analyzeInWorkers();
    // Set before the document is watched, so that whatever the watching starts finds the kernel in
    // the store.
    printStore.setState({ kernel });
    watchDocument();
  },
};
