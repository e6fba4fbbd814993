/*
 * Offers the History merge as an API command. The handler tests the session and the expected
 * revision first, then calls the same slice action as the dialog, and turns its refusals into API
 * errors. The answer is the merge result with the revision that holds after the document has
 * settled.
 */
import { expectedRevisionSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiContribution, ApiMethodSpec } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";

import { mergeSlice } from "./merge-slice.ts";

const METHOD = "history.merge";

const HISTORY_MERGE_SPEC: ApiMethodSpec = {
  kind: "command",
  capability: "document.write",
  summary:
    'Folds the whole History into one "Merged History" import step that holds the current bodies exactly (names and colours; Visualization materials and opacity as appearance steps). `keepSketches` (default true) keeps the sketches on fixed construction planes with projections unlinked; `keepVariables` (default true) keeps the variables, otherwise formulas keep their values. Body ids change (`bodyMap`); Items names, folders and hidden state, joints, exploded views and checks follow. One undo step. Refused while rolled back, with failing steps, or inside a transaction.',
  params: objectSchema({
    keepSketches: { type: "boolean", default: true },
    keepVariables: { type: "boolean", default: true },
    expectedRevision: {
      ...expectedRevisionSchema,
      description: "Optimistic concurrency: fails with `conflict` unless the revision still equals this.",
    },
  }),
  result:
    "{mergedFeatureId|null, bodyMap: {oldBodyId: newBodyId}, keptSketchIds, removedSteps, keptVariables, revision}",
};

/**
 * Only what the handler uses, so a test can pass a small object.
 */
type MergeContext = Pick<ApiHandlerContext, "ensureNoTx" | "ensureWritable" | "revision" | "state">;

export async function historyMergeHandler(
  context: MergeContext,
  { keepSketches, keepVariables, expectedRevision }: ApiParams,
): Promise<object> {
  context.ensureNoTx(METHOD);
  context.ensureWritable();
  // Without a number nothing is compared. With 6 expected at revision 7 the call ends in a
  // conflict that carries the 7, before anything is merged.
  if (isFiniteNumber(expectedRevision) && expectedRevision !== context.revision()) {
    throw new ApiError("conflict", "The document changed (revision mismatch)", {
      details: { revision: context.revision() },
    });
  }
  // Only an explicit false turns a switch off; a missing value means true, as the spec declares.
  const options = { keepSketches: keepSketches !== false, keepVariables: keepVariables !== false };
  const result = await mergeSlice.of(context.state()).mergeHistory(options);
  // The message is the sentence that the dialog would show; errors that are no refusals pass
  // through as they are.
  if (!result.ok) throw new ApiError("invalidParams", result.message);
  // The revision below is read after this wait, not right after the commit.
  await context.state().whenSettled();
  // Drops the ok flag, as a caller learns of a failure by the thrown error.
  const { ok: _, ...answer } = result;
  return { ...answer, revision: context.revision() };
}

export const MERGE_HISTORY_API: ApiContribution = {
  methods: [
    {
      order: API_ORDER.methods.history,
      methods: { [METHOD]: { spec: HISTORY_MERGE_SPEC, handler: historyMergeHandler } },
    },
  ],
};
