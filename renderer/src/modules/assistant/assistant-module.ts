import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { VIEWER_SCENE_METHOD } from "./viewer/scene-method.ts";

export const assistantModule: CoreModule = {
  id: "assistant",
  api: { methods: [{ order: API_ORDER.methods.viewer, methods: { "viewer.scene": VIEWER_SCENE_METHOD } }] },
};
