import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { REPLACE_BODY_SPEC } from "./api/replace-body-kind.ts";

export const recognitionModule: CoreModule = {
  id: "recognition",
  api: { featureKinds: [{ order: API_ORDER.featureKinds.recognition, kinds: { replaceBody: REPLACE_BODY_SPEC } }] },
};
