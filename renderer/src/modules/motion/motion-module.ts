import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { motionTransformSource } from "#foundation/model/motion/motion-source.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { motionFileSaver } from "./motion-saver.ts";

export const motionModule: CoreModule = {
  id: "motion",
  fileFormatFields: [motionFileSaver],
  onInstall() {
    registerBodyTransformSource(motionTransformSource);
  },
};
