/*
 * Runs a method's change to the steps through the kernel before anything is kept. With a
 * transaction open the accepted list replaces the staged one; otherwise it goes into the document
 * at once. Both ways share the same trial, which throws on an error in a touched step, so a
 * refused change leaves document and transaction as they were.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { rewriteSketchDimensionRefs } from "#foundation/model/parameters/dimension-renames.ts";
import { followModel } from "#foundation/sketch-solver/follow-model.ts";
import { parameterValues } from "#store/document/parameter-values.ts";

import { commitSteps } from "./commit-steps.ts";
import { documentBase, type DocumentBase } from "./document-base.ts";
import { evaluateSteps } from "./evaluate-steps.ts";
import { assertNoFeatureErrors, stagedSummary, summaryAfterChange } from "./evaluation-report.ts";
import { evaluationBeforeChange, stagedEvaluation } from "./read-scope.ts";
import { ensureWritable, requireTx } from "./session-checks.ts";
import type { ApiTransaction, SessionRuntime } from "./session-runtime.ts";
import type { StagedWrite, StageWrite, WriteOutcome } from "./staged-write.ts";

/** Changes the document's steps, or those of the open transaction. Nothing changes unless the kernel accepts it. */
export const writeFeatures = <Result extends object>(
  runtime: SessionRuntime,
  method: string,
  stage: StageWrite<Result>,
): Promise<Result & WriteOutcome> =>
  runtime.transaction ? stageInTransaction(runtime, runtime.transaction, method, stage) : commitAtOnce(runtime, stage);

async function commitAtOnce<Result extends object>(
  runtime: SessionRuntime,
  stage: StageWrite<Result>,
): Promise<Result & WriteOutcome> {
  const { store } = runtime;
  ensureWritable(runtime);
  // Taken before the first wait and handed to the commit, so that an edit made while the kernel
  // works ends in a conflict instead of being overwritten.
  const base = documentBase(store.getState());
  const { write, evaluation } = await tryWrite(runtime, stage, base, await evaluationBeforeChange(runtime));
  const { features, assemblyDocument, selection, result } = write;
  commitSteps(runtime, { base, features, assemblyDocument, evaluation, selection });
  // Now: whatever others change from here on, the client has not seen.
  const { revision } = runtime;
  return { ...result, committed: true, revision, ...(await summaryAfterChange(store)) };
}

/** The user may be in the middle of a tool: only the commit needs the document. */
async function stageInTransaction<Result extends object>(
  runtime: SessionRuntime,
  transaction: ApiTransaction,
  method: string,
  stage: StageWrite<Result>,
): Promise<Result & WriteOutcome> {
  const before = await stagedEvaluation(runtime, transaction);
  // Builds on what is staged already. Until an assembly has been staged, the document's current
  // one stands in.
  const { write, evaluation } = await tryWrite(
    runtime,
    stage,
    {
      features: transaction.staged,
      assemblyDocument: transaction.stagedAssembly ?? runtime.store.getState().assemblyDocument,
    },
    before,
  );
  // The user may have stopped the client meanwhile.
  const { id, commands, touched } = requireTx(runtime);
  // Reached only after the kernel accepted the steps, so a refused method is missing from the
  // commands too. An assembly staged earlier stays when this write brings none.
  runtime.transaction = {
    ...transaction,
    staged: write.features,
    stagedAssembly: write.assemblyDocument ?? transaction.stagedAssembly,
    evaluation,
    commands: [...commands, method],
    touched: new Set([...touched, ...write.touched]),
  };
  return {
    ...write.result,
    committed: false,
    transactionId: id,
    ...stagedSummary(runtime.store, write.features, evaluation),
  };
}

/**
 * Finds out what a change would make without storing it; the callers decide where the result goes.
 */
async function tryWrite<Result extends object>(
  { kernel, store }: SessionRuntime,
  stage: StageWrite<Result>,
  { features, assemblyDocument }: Pick<DocumentBase, "features" | "assemblyDocument">,
  before: EvaluationResult,
): Promise<{ readonly write: StagedWrite<Result>; readonly evaluation: EvaluationResult }> {
  const staged = await stage(features, before, assemblyDocument);
  const values = parameterValues(store.getState().parameters);
  // The steps must follow the model and have their dimension references rewritten before the
  // kernel sees them, because the list evaluated here is the one that is kept.
  const followed = followModel(staged.features, { features, evaluation: before });
  const write = { ...staged, features: rewriteSketchDimensionRefs(features, followed, values) };
  const evaluation = await evaluateSteps(kernel, write.features, write.touched);
  // Checks touched steps alone: a pad that is too high is refused, while deleting a sketch passes
  // although an extrusion built on it now fails.
  assertNoFeatureErrors(write.touched, evaluation);
  return { write, evaluation };
}
