/*
 * Answers `select.query`. The request is read into a query, the evaluation gets the item names
 * written into its bodies, and the matches found in it are ordered, cut to the limit and described
 * for the client.
 */
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import type { ApiContribution } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { itemsStore } from "#store/items-store.ts";

import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";

import { describeMatch } from "./describe-match.ts";
import { findMatches } from "./find-matches.ts";
import { applyExtremeAndOrder } from "./order-matches.ts";
import { readSelectQuery, SELECT_QUERY_SPEC } from "./query-spec.ts";

const DEFAULT_LIMIT = 25;

async function handleSelectQuery(context: ApiHandlerContext, params: ApiParams): Promise<object> {
  const query = readSelectQuery(params);
  const evaluation = await context.readEvaluation(params);
  const features = context.readFeatures(params);
  const { assembly } = context.state().assemblyDocument;
  const items = itemsStore.getState();
  const named = { ...evaluation, bodies: withItemNames(evaluation.bodies, items) };
  const matches = findMatches(query, { evaluation: named, features, assembly, items });
  const ordered = applyExtremeAndOrder(matches, query);
  // Cut only after ordering, so that a limit keeps the first matches in the requested order, and
  // only what is returned is described.
  const found = ordered.slice(0, query.limit ?? DEFAULT_LIMIT).map((match) => describeMatch(match, features));
  // Counted before the cut: 40 matches without a limit give count 25, total 40 and truncated true.
  const total = ordered.length;
  return { of: query.of, count: found.length, total, truncated: total > found.length, items: found };
}

export const SELECT_API: ApiContribution = {
  methods: [
    {
      order: API_ORDER.methods.select,
      methods: { "select.query": { spec: SELECT_QUERY_SPEC, handler: handleSelectQuery } },
    },
  ],
};
