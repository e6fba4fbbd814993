import { createStore } from "#store/observable.ts";

import { DEFAULT_ENVIRONMENT, type Environment } from "./environment.ts";

/** The environment that the view shows now; it's no part of the document's history. */
export const environmentStore = createStore<Environment>(() => DEFAULT_ENVIRONMENT);
