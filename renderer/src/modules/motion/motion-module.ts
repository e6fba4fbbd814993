/*
 * Plugs the motion feature into the program: its saved field, commands, API methods and check kind
 * are plain data, while two hooks do the wiring. `onInstall` registers the transform source and
 * the store listeners, and `install` hands the kernel to the check store.
 */
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { motionTransformSource } from "#foundation/model/motion/motion-source.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { MOTION_METHODS } from "./api/motion-methods.ts";
import { MOTION_DEFS } from "./api/motion-specs.ts";
import { MOTION_COMMANDS } from "./commands.ts";
import { keepCheckWithDocument, setMotionKernel } from "./motion-check-store.ts";
import { motionClearanceCheck } from "./motion-clearance-check.ts";
import { motionFileSaver } from "./motion-saver.ts";
import { keepPlayerWithDocument, pauseWhenPosed } from "./player.ts";

export const motionModule: CoreModule = {
  id: "motion",
  fileFormatFields: [motionFileSaver],
  commands: [{ order: COMMAND_GROUP_ORDER.motion, commands: MOTION_COMMANDS }],
  api: {
    methods: [{ order: API_ORDER.methods.motion, methods: MOTION_METHODS }],
    defs: [{ order: API_ORDER.defs.motion, defs: MOTION_DEFS }],
  },
  checkKinds: [motionClearanceCheck],
  onInstall() {
    registerBodyTransformSource(motionTransformSource);
    // The player's listeners are never unsubscribed, so running this hook twice would make each of
    // them act twice on every change.
    keepPlayerWithDocument();
    pauseWhenPosed();
    keepCheckWithDocument();
  },
  install: ({ kernel }) => setMotionKernel(kernel),
};
