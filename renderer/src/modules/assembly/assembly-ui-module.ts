import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";

import { shownPose } from "./shown-pose.ts";

export const assemblyUiModule: UiModule = {
  id: "assembly",
  install: () => registerSceneTransformSource(shownPose),
};
