import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { MODELING_API_KINDS } from "./api/feature-kinds.ts";
import { SNAP_METHODS } from "./api/snap-candidates.ts";
import { MODELING_COMMANDS } from "./commands.ts";
import { modelingSlice } from "./modeling-slice.ts";
import { MODELING_PICK_PLANS } from "./pick-plans.ts";
import { MODELING_DRAFT_TOOLS } from "./tools.ts";

export const modelingModule: CoreModule = {
  id: "modeling",
  commands: MODELING_COMMANDS,
  pickPlans: MODELING_PICK_PLANS,
  draftTools: MODELING_DRAFT_TOOLS,
  api: { methods: [{ order: API_ORDER.methods.modeling, methods: SNAP_METHODS }], featureKinds: MODELING_API_KINDS },
  storeSlice: modelingSlice,
};
