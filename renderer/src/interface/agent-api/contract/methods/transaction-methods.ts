/*
 * Describes how writes are grouped and taken back. A client begins a transaction, sends its
 * writes, may preview them, and then commits or cancels. Undo and redo work on what has been
 * committed, where a whole transaction counts as one step.
 */
import { expectedRevisionSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

/**
 * Shared by undo and redo, so that a client can update both of its buttons after either call.
 */
const HISTORY_RESULT = "{revision, canUndo, canRedo}";

/**
 * Preview and cancel need only `document.read`, since neither changes the document. Say a
 * transaction begins at revision 7 and something else moves the document to 8: the commit then
 * fails with `conflict`. `allowErrors` is false by default, so committing steps that the kernel
 * refuses has to be asked for.
 */
export const TRANSACTION_METHODS: Readonly<Record<string, ApiMethodSpec>> = {
  "transaction.begin": {
    kind: "command",
    capability: "document.write",
    summary:
      "Opens a transaction. The writes that follow are staged, can be previewed, and are committed together as one step of undo.",
    params: objectSchema({ label: { type: "string" }, expectedRevision: expectedRevisionSchema }),
    result: "{transactionId, baseRevision}",
  },
  "transaction.preview": {
    kind: "command",
    capability: "document.read",
    summary: "Evaluates what is staged without committing it.",
    params: objectSchema({}),
    result: "{transactionId, commands, errors, warnings, bodies}",
  },
  "transaction.commit": {
    kind: "command",
    capability: "document.write",
    summary:
      "Commits what is staged as one step of undo. Fails with `conflict` when the document changed since the transaction began.",
    params: objectSchema({
      allowErrors: { type: "boolean", default: false, description: "Commits steps that the kernel refuses, too." },
    }),
    result: "{transactionId, revision, featureIds, errors, bodies}",
  },
  "transaction.cancel": {
    kind: "command",
    capability: "document.read",
    summary: "Discards what is staged. The document and its undo history stay as they are.",
    params: objectSchema({}),
    result: "{transactionId, cancelled: true}",
  },
  "history.undo": {
    kind: "command",
    capability: "document.write",
    summary: "Undoes the last step, on the undo history of the user interface.",
    params: objectSchema({ expectedRevision: expectedRevisionSchema }),
    result: HISTORY_RESULT,
  },
  "history.redo": {
    kind: "command",
    capability: "document.write",
    summary: "Redoes the step that was undone last.",
    params: objectSchema({ expectedRevision: expectedRevisionSchema }),
    result: HISTORY_RESULT,
  },
};
