import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { explodeTransformSource } from "./evaluation/explode-source.ts";
import { explodePanelSlice } from "./explode-panel-slice.ts";
import { explodeFileSaver } from "./explode-saver.ts";
import { startExplodeUiReset } from "./explode-ui-store.ts";
import { keepPlaybackWithDocument } from "./playback/playback-store.ts";

export const explodeModule: CoreModule = {
  id: "explode",
  fileFormatFields: [explodeFileSaver],
  storeSlice: explodePanelSlice,
  onInstall() {
    registerBodyTransformSource(explodeTransformSource);
    keepPlaybackWithDocument();
    startExplodeUiReset();
  },
};
