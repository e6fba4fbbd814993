import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { MODELING_API_KINDS } from "./api/feature-kinds.ts";
import { SNAP_METHODS } from "./api/snap-candidates.ts";
import { modelingSlice } from "./modeling-slice.ts";

export const modelingModule: CoreModule = {
  id: "modeling",
  api: { methods: [{ order: API_ORDER.methods.modeling, methods: SNAP_METHODS }], featureKinds: MODELING_API_KINDS },
  storeSlice: modelingSlice,
};
