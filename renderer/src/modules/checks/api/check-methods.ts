/*
 * Answers the agent API's calls about checks. Edits go through `edit`, which refuses an open
 * transaction, commits and waits until the document has settled. Adding and changing then evaluate
 * the one check on the committed document and send its result along. `checks.run` uses the same
 * `evaluate`, on the scope that the caller names. Listing evaluates nothing: it reads what the
 * background run left in the results store.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isBoolean, isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { bodyNameResolver } from "#store/checks/body-name-resolver.ts";
import { getCheckKind, listCheckKinds } from "#store/checks/check-kinds.ts";
import type { CheckRecord } from "#store/checks/check-record.ts";
import { addCheck, changeCheck, CheckEditError, removeCheck } from "#store/checks/edit-checks.ts";
import { runChecks, summarizeChecks } from "#store/checks/run-checks.ts";

import { checkContext } from "../check-context.ts";
import { checkResultsStore, checksStale } from "../results-store.ts";

import { checkResultPayload, checkSummary } from "./check-payloads.ts";
import { ADD_SPEC, KINDS_SPEC, LIST_SPEC, REMOVE_SPEC, RUN_SPEC, UPDATE_SPEC } from "./check-specs.ts";

/**
 * Ids and labels are compared in one pass, so the first match in the document's order wins when
 * two checks share a label.
 */
function requireCheck({ state }: ApiHandlerContext, idOrName: string): CheckRecord {
  const { checks } = state();
  const check = checks.find(({ id, name }) => id === idOrName || name === idOrName);
  if (check) return check;
  throw new ApiError("notFound", `No check "${idOrName}"`, {
    hint: "checks.list returns every check with its id.",
    details: { candidates: checks.map(({ id }) => id) },
  });
}

/** One step of undo. Answers the check that it was about. */
async function edit(context: ApiHandlerContext, method: string, commit: () => CheckRecord): Promise<CheckRecord> {
  // Both guards stand before the commit, so a refused call leaves the document as it was.
  if (context.transactionOpen()) {
    throw new ApiError("transactionState", `${method} is not available inside a transaction`, {
      hint: "Commit or cancel the transaction first; a check edit is one undo step on its own.",
    });
  }
  context.ensureWritable();
  try {
    const check = commit();
    // The answer waits for the rebuild, so that an evaluation right after the edit reads a settled
    // model.
    await context.state().whenSettled();
    return check;
  } catch (error) {
    // Only edit errors are translated, keeping their code. Others go on unchanged, such as the
    // "notFound" that `requireCheck` throws from within `commit`.
    if (!(error instanceof CheckEditError)) throw error;
    const hint = "checks.kinds lists every kind with its parameter schema.";
    throw new ApiError(error.code, error.message, error.code === "invalidParams" ? { hint } : {});
  }
}

async function evaluate(context: ApiHandlerContext, checks: readonly CheckRecord[], params: ApiParams) {
  // One check of cost "kernel" is enough to wait for the kernel. A kind that isn't registered has
  // no cost and causes no wait.
  if (checks.some(({ kind }) => getCheckKind(kind)?.cost === "kernel")) await context.kernelReady();
  const evaluation = await context.readEvaluation(params);
  // Nothing is awaited after the evaluation, so these belong together.
  const model = { evaluation, features: context.activeFeatures(params), parameters: context.state().parameters };
  const { budgetMs } = params;
  // The caller's budget is spread last, so it replaces the default that `checkContext` puts in.
  // Nothing cancels a run started here.
  return runChecks(checks, {
    ...checkContext(model, context.kernel, () => false),
    ...(isFiniteNumber(budgetMs) && { budgetMs }),
  });
}

async function describeEdited(context: ApiHandlerContext, check: CheckRecord) {
  // Evaluates on the committed scope, which is where `edit` has just put the check.
  const [result] = await evaluate(context, [check], { scope: "committed" });
  return {
    check: checkSummary(check, bodyNameResolver(context.state().evaluation)),
    revision: context.revision(),
    ...(result && { result: checkResultPayload(result) }),
  };
}

export const CHECK_METHODS: Readonly<Record<string, ApiMethod>> = {
  "checks.kinds": {
    spec: KINDS_SPEC,
    handler: () =>
      listCheckKinds().map(({ kind, label, summary, module, cost, paramsSchema: params }) => ({
        kind,
        label,
        summary,
        module,
        cost,
        params,
      })),
  },
  "checks.list": {
    spec: LIST_SPEC,
    handler({ state, revision }: ApiHandlerContext) {
      const bodyName = bodyNameResolver(state().evaluation);
      // Results that are out of date are left out altogether, so an entry without `lastResult` has
      // no current result.
      const current = checksStale(state()) ? undefined : checkResultsStore.getState().results;
      const entryOf = (check: CheckRecord) => {
        const result = current?.get(check.id);
        return { ...checkSummary(check, bodyName), ...(result && { lastResult: checkResultPayload(result) }) };
      };
      return { revision: revision(), checks: state().checks.map(entryOf) };
    },
  },
  "checks.add": {
    spec: ADD_SPEC,
    async handler(context: ApiHandlerContext, { kind, params, name, enabled }) {
      // Only an explicit false is handed on; true is what a check without the flag means anyway.
      const options = { ...(isString(name) && { name }), ...(enabled === false && { enabled }) };
      const add = () => addCheck(String(kind), fieldsOf(params), options);
      return describeEdited(context, await edit(context, "checks.add", add));
    },
  },
  "checks.update": {
    spec: UPDATE_SPEC,
    async handler(context: ApiHandlerContext, { checkId, params, name, enabled }) {
      // The lookup runs inside the commit, after the guards of `edit`: with a transaction open, an
      // unknown id is answered with "transactionState", not "notFound". Fields that weren't given
      // are left out of the change, while a `name` of null is passed on to clear the label.
      const change = () =>
        changeCheck(requireCheck(context, String(checkId)), {
          ...(isRecord(params) && { params }),
          ...((isString(name) || name === null) && { name }),
          ...(isBoolean(enabled) && { enabled }),
        });
      return describeEdited(context, await edit(context, "checks.update", change));
    },
  },
  "checks.remove": {
    spec: REMOVE_SPEC,
    async handler(context: ApiHandlerContext, { checkId }) {
      // The id comes from the removed record, because the caller may have named the check by its
      // label.
      const { id } = await edit(context, "checks.remove", () => removeCheck(requireCheck(context, String(checkId))));
      return { checkId: id, revision: context.revision() };
    },
  },
  "checks.run": {
    spec: RUN_SPEC,
    async handler(context: ApiHandlerContext, params) {
      const { ids, scope } = params;
      // The ids are looked up before anything is evaluated, so a single unknown one refuses the
      // whole call.
      const checks = Array.isArray(ids) ? ids.map((id) => requireCheck(context, String(id))) : context.state().checks;
      const results = await evaluate(context, checks, params);
      const summary = summarizeChecks(results);
      // Disabled checks don't prevent a pass: with one disabled check alone, failed and errors add
      // up to 0. The scope reads "staged" only while a transaction is open, even if the caller
      // asked for "staged" without one.
      return {
        revision: context.revision(),
        scope: context.transactionOpen() && scope !== "committed" ? "staged" : "committed",
        passed: summary.failed + summary.errors === 0,
        summary,
        results: results.map(checkResultPayload),
      };
    },
  },
};
