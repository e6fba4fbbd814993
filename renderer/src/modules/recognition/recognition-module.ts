/*
 * Bundles what recognition adds to the core of the program: its command, its API methods, the
 * replaceBody feature kind and its store slice, with shared order tables giving the command group,
 * the methods and the kind their places.
 */
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { RECOGNITION_METHODS } from "./api/recognition-methods.ts";
import { REPLACE_BODY_SPEC } from "./api/replace-body-kind.ts";
import { recognitionSlice } from "./recognition-slice.ts";
import { recognizeCommand } from "./recognize-command.ts";

export const recognitionModule: CoreModule = {
  id: "recognition",
  commands: [{ order: COMMAND_GROUP_ORDER.recognition, commands: [recognizeCommand] }],
  api: {
    methods: [{ order: API_ORDER.methods.recognition, methods: RECOGNITION_METHODS }],
    featureKinds: [{ order: API_ORDER.featureKinds.recognition, kinds: { replaceBody: REPLACE_BODY_SPEC } }],
  },
  storeSlice: recognitionSlice,
};
