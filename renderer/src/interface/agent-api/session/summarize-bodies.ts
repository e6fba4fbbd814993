import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { itemsStore } from "#store/items-store.ts";

import { bodySummary, type BodySummary } from "../references/descriptions.ts";

/** Clients speak with the user about bodies, so they learn the names that the user gave them. */
export const summarizeBodies = (bodies: readonly ResultBody[]): readonly BodySummary[] =>
  withItemNames(bodies, itemsStore.getState()).map(bodySummary);
