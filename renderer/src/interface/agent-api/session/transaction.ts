/*
 * Opens, previews, commits and cancels a session's transaction, and steps through the undo
 * history. A transaction lives in the runtime as a snapshot of the document plus a staged list
 * that other code replaces; the store is not written before the commit. The commit checks first
 * that the snapshot still holds, then that the touched steps evaluate, and only then writes. Undo
 * and redo are refused while a transaction is open.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";

import { ApiError } from "../errors/api-error.ts";

import { commitSteps } from "./commit-steps.ts";
import { documentBase, isOutdated } from "./document-base.ts";
import { assertNoFeatureErrors, stagedSummary, summaryAfterChange } from "./evaluation-report.ts";
import type { ApiParams } from "./handler-context.ts";
import { stagedEvaluation } from "./read-scope.ts";
import { checkRevision, ensureWritable, requireTx } from "./session-checks.ts";
import type { SessionRuntime } from "./session-runtime.ts";

export function beginTransaction(runtime: SessionRuntime, params: ApiParams) {
  const { transaction, revision: baseRevision, store } = runtime;
  if (transaction) {
    const hint = "Commit or cancel it first; transactions do not nest.";
    throw new ApiError("transactionState", `Transaction ${transaction.id} is already open`, { hint });
  }
  checkRevision(runtime, params);
  ensureWritable(runtime);
  // Counted once the checks have passed and never reset here, so a cancelled tx-1 is followed by
  // tx-2.
  runtime.transactionCount += 1;
  const number = runtime.transactionCount;
  const id = `tx-${number}`;
  const base = documentBase(store.getState());
  // The staged list starts as the very array of the snapshot; the commit relies on that to
  // recognise an empty transaction.
  runtime.transaction = {
    id,
    label: isString(params.label) ? params.label : `Agent transaction ${number}`,
    base,
    baseRevision,
    staged: base.features,
    evaluation: null,
    commands: [],
    touched: new Set(),
  };
  return { transactionId: id, baseRevision };
}

export async function previewTransaction(runtime: SessionRuntime) {
  const transaction = requireTx(runtime);
  const { id: transactionId, commands, staged } = transaction;
  const evaluation = await stagedEvaluation(runtime, transaction);
  return { transactionId, commands, ...stagedSummary(runtime.store, staged, evaluation) };
}

/** Everything that was staged becomes one step of undo. Whatever stands in the way leaves the transaction open. */
export async function commitTransaction(runtime: SessionRuntime, { allowErrors }: ApiParams) {
  const { store } = runtime;
  const transaction = requireTx(runtime);
  const { id: transactionId, base, baseRevision, commands, touched } = transaction;
  const { staged: features, stagedAssembly: assemblyDocument } = transaction;
  // The staged steps are compared too: a distance of 4 from "2 * wall" is outdated once wall goes
  // from 2 to 3.
  if (isOutdated(base, store.getState(), { features, assemblyDocument })) {
    throw new ApiError("conflict", "The document changed since the transaction began; nothing was committed", {
      hint: "Cancel the transaction, re-read the document and stage the changes again.",
      details: { baseRevision, revision: runtime.revision },
    });
  }
  const evaluation = await stagedEvaluation(runtime, transaction);
  // Only steps that the transaction made or changed can refuse the commit; errors of others are
  // merely reported.
  if (allowErrors !== true) assertNoFeatureErrors(touched, evaluation);
  const formerIds = new Set(base.features.map(({ id }) => id));
  // Names the steps that the transaction added; edited or deleted ones are not listed.
  const featureIds = features.flatMap(({ id }) => (formerIds.has(id) ? [] : [id]));
  // Compares arrays by identity, so without a staged write there is no undo step and no new
  // revision.
  if (features !== base.features) commitSteps(runtime, { base, features, assemblyDocument, evaluation, selection: [] });
  // Read before the summary is awaited, so that a later change by somebody else isn't passed off
  // as seen by the client.
  const { revision } = runtime;
  runtime.transaction = null;
  return { transactionId, revision, featureIds, commands, ...(await summaryAfterChange(store)) };
}

export function cancelTransaction(runtime: SessionRuntime) {
  const { id: transactionId } = requireTx(runtime);
  // Dropping the staged list is enough, because nothing of it has reached the store.
  runtime.transaction = null;
  return { transactionId, cancelled: true };
}

/** The same history as the user's. */
export async function undoOrRedo(runtime: SessionRuntime, direction: "undo" | "redo") {
  const { store, transaction } = runtime;
  if (transaction) {
    throw new ApiError("transactionState", "Undo/redo is not available inside a transaction", {
      hint: "Cancel the transaction to discard staged changes.",
    });
  }
  ensureWritable(runtime);
  const state = store.getState();
  const isPossible = direction === "undo" ? state.history.canUndo : state.history.canRedo;
  if (!isPossible) throw new ApiError("invalidParams", `Nothing to ${direction}`);
  state[direction]();
  // Taken right after the step, before waiting, so it belongs to this undo or redo.
  const { revision } = runtime;
  await state.whenSettled();
  // Read again, because the state fetched above predates the step.
  const { history, features } = store.getState();
  return { revision, ...history, featureCount: features.length };
}
