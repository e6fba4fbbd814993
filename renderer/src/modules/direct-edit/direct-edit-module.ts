import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { directEditFeatureSchemas } from "./feature-schemas.ts";

export const directEditModule: CoreModule = {
  id: "direct-edit",
  api: { featureKinds: [{ order: API_ORDER.featureKinds.directEdit, kinds: directEditFeatureSchemas }] },
};
