/*
 * Describes the parameters module to the store: its API definition and API methods, each placed by
 * a number from API_ORDER, and the slice that holds its actions.
 */
import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { PARAMETER_METHODS } from "./api/parameter-methods.ts";
import { PARAMETER_DEF } from "./api/parameter-specs.ts";
import { parametersSlice } from "./parameters-slice.ts";

export const parametersModule: CoreModule = {
  id: "parameters",
  api: {
    defs: [{ order: API_ORDER.defs.parameter, defs: { Parameter: PARAMETER_DEF } }],
    methods: [{ order: API_ORDER.methods.parameters, methods: PARAMETER_METHODS }],
  },
  storeSlice: parametersSlice,
};
