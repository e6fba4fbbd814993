/*
 * Looks up the slice's actions in the current store state on each call.
 */
import { documentStore } from "#store/document/document-store.ts";

import { parametersSlice } from "../parameters-slice.ts";

export const parameterActions = () => parametersSlice.of(documentStore.getState());
