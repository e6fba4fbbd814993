import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { constructionKindSpecs } from "./api/feature-kinds.ts";
import { LIST_DATUMS } from "./api/list-datums.ts";

export const constructionModule: CoreModule = {
  id: "construction",
  api: {
    methods: [{ order: API_ORDER.methods.datumsList, methods: { "datums.list": LIST_DATUMS } }],
    featureKinds: [{ order: API_ORDER.featureKinds.construction, kinds: constructionKindSpecs }],
  },
};
