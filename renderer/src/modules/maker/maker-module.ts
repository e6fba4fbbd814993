import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { GENERATOR_API_KINDS } from "./api/generator-kinds.ts";
import { STANDARD_PART_API_KINDS } from "./api/standard-part-kinds.ts";
import { THREAD_API_KINDS } from "./api/thread-kinds.ts";

const MAKER_FEATURE_KINDS = { ...THREAD_API_KINDS, ...GENERATOR_API_KINDS, ...STANDARD_PART_API_KINDS };

export const makerModule: CoreModule = {
  id: "maker",
  api: { featureKinds: [{ order: API_ORDER.featureKinds.maker, kinds: MAKER_FEATURE_KINDS }] },
};
