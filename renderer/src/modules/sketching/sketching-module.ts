import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { SKETCH_EDITS } from "./api/edit-methods.ts";
import { SKETCH_QUERIES } from "./api/query-methods.ts";

export const sketchingModule: CoreModule = {
  id: "sketching",
  api: {
    methods: [
      { order: API_ORDER.methods.sketchesList, methods: SKETCH_QUERIES },
      { order: API_ORDER.methods.sketchEdits, methods: SKETCH_EDITS },
    ],
  },
};
