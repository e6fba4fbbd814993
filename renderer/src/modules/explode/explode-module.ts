import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { EXPLODE_DEFS } from "./api/explode-schemas.ts";
import { VIEW_METHODS } from "./api/view-methods.ts";
import { explodeTransformSource } from "./evaluation/explode-source.ts";
import { explodePanelSlice } from "./explode-panel-slice.ts";
import { explodeFileSaver } from "./explode-saver.ts";
import { startExplodeUiReset } from "./explode-ui-store.ts";
import { keepPlaybackWithDocument } from "./playback/playback-store.ts";

export const explodeModule: CoreModule = {
  id: "explode",
  fileFormatFields: [explodeFileSaver],
  storeSlice: explodePanelSlice,
  api: {
    methods: [{ order: API_ORDER.methods.explode, methods: VIEW_METHODS }],
    defs: [{ order: API_ORDER.defs.explode, defs: EXPLODE_DEFS }],
  },
  onInstall() {
    registerBodyTransformSource(explodeTransformSource);
    keepPlaybackWithDocument();
    startExplodeUiReset();
  },
};
