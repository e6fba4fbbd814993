import type { CoreModule } from "#store/modules/core-module.ts";

import { modelingSlice } from "./modeling-slice.ts";

export const modelingModule: CoreModule = {
  id: "modeling",
  storeSlice: modelingSlice,
};
