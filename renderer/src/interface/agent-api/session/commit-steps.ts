/*
 * Brings the outcome of an evaluated command into the document. It checks that the session may
 * write and that the base still holds, then commits; no `await` stands in between, so the document
 * can't change after the check.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { ApiError } from "../errors/api-error.ts";

import { isOutdated, type DocumentBase, type DocumentChange } from "./document-base.ts";
import { ensureWritable } from "./session-checks.ts";
import type { SessionRuntime } from "./session-runtime.ts";

interface StepsCommit extends DocumentChange {
  readonly base: DocumentBase;
  readonly evaluation: EvaluationResult;
  readonly selection?: readonly SelectionItem[] | undefined;
}

/** Puts the steps into the document as one step of undo, unless it has changed since the client's change began. */
export function commitSteps(runtime: SessionRuntime, { base, evaluation, selection, ...change }: StepsCommit): void {
  ensureWritable(runtime);
  const { store, host } = runtime;
  const state = store.getState();
  if (isOutdated(base, state, change)) {
    const hint = "Re-read the document and retry.";
    throw new ApiError("conflict", "The document changed while the command was evaluated", { hint });
  }
  // An assistant's selection is left out, so its commits don't set the user's selection.
  const selects = selection && host.lease?.kind !== "assistant";
  const { features, assemblyDocument } = change;
  const options = { assemblyDocument, evaluation, followsRenames: true, ...(selects && { selection }) };
  // A false result becomes an error, or the client would take the commit for done.
  if (!state.commitDocumentChange(features, options)) {
    throw new ApiError("busy", "A UI tool became active; nothing was committed");
  }
}
