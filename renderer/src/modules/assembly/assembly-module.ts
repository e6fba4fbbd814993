import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { INSTANCE_PLACEMENT_DEF, INSTANCE_SPEC } from "./api/instance-kind.ts";

export const assemblyModule: CoreModule = {
  id: "assembly",
  api: {
    defs: [{ order: API_ORDER.defs.assembly, defs: { InstancePlacement: INSTANCE_PLACEMENT_DEF } }],
    featureKinds: [{ order: API_ORDER.featureKinds.assembly, kinds: { componentInstance: INSTANCE_SPEC } }],
  },
};
