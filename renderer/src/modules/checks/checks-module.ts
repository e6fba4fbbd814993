/*
 * Gathers the parts of the checks feature that work without a user interface into one module:
 * commands, API methods, store slice, saved field and the body count kind. Installing has two
 * stages. `onInstall` registers what needs no kernel, and `install` starts the background watch
 * with the kernel it is given.
 */
import { registerProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { registerDocumentCheckRunner } from "#store/checks/document-check-runner.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { CHECK_METHODS } from "./api/check-methods.ts";
import { bodyCountCheck } from "./body-count.ts";
import { CHECKS_FIELD, checksSaver } from "./checks-field.ts";
import { checksSlice } from "./checks-slice.ts";
import { CHECK_COMMANDS } from "./commands.ts";
import { keepTargetsWithParts } from "./keep-targets.ts";
import { watchDocumentChecks } from "./run-in-background.ts";
import { runnerForModules } from "./runner-for-modules.ts";

export const checksModule: CoreModule = {
  id: "checks",
  commands: [{ order: COMMAND_GROUP_ORDER.checks, commands: CHECK_COMMANDS }],
  api: { methods: [{ order: API_ORDER.methods.checks, methods: CHECK_METHODS }] },
  storeSlice: checksSlice,
  fileFormatFields: [checksSaver],
  checkKinds: [bodyCountCheck],
  // The field is registered here for validation and the saver is listed above for loading and
  // saving; both rest on `CHECKS_FIELD`.
  onInstall() {
    registerProjectFileField(CHECKS_FIELD);
    registerDocumentCheckRunner(runnerForModules);
    keepTargetsWithParts();
  },
  install: ({ kernel }) => watchDocumentChecks(kernel),
};
