/*
 * Holds the checks that API methods make before they act; each returns quietly or throws an
 * ApiError whose code tells the client what kind of refusal it is. They cover the user's running
 * tool, a stopped client, a failed kernel, transactions, stale revisions and missing capabilities.
 * They look at the state at the moment of the call and reserve nothing.
 */
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";

import { ApiError } from "../errors/api-error.ts";

import type { ApiParams } from "./handler-context.ts";
import type { ApiCapability, ApiSessionHost } from "./session-host.ts";
import type { ApiTransaction, SessionRuntime } from "./session-runtime.ts";

/** What the user is in the middle of; an open sketch is like a tool. */
export const runningTool = ({ activeTool }: Pick<DocumentState, "activeTool">): string | undefined =>
  isSketchSessionOpen() ? "sketch" : activeTool?.kind;

/**
 * An open sketch counts even without an active tool, and then the message names "sketch".
 */
export function ensureNoTool(store: DocumentStore): void {
  const tool = runningTool(store.getState());
  if (tool === undefined) return;
  throw new ApiError("busy", `A UI tool (${tool}) is active`, {
    hint: "The user is in the middle of a tool session; retry after they finish or cancel it.",
  });
}

/** Fails while the user's tool would lose its footing, and once the user has stopped the client. */
export function ensureWritable({ store, isStopped }: Pick<SessionRuntime, "store" | "isStopped">): void {
  // Asked first, so that a stopped client hears "cancelled" and not "busy", which would invite it
  // to retry.
  if (isStopped) {
    throw new ApiError("cancelled", "The user stopped this client", {
      hint: "The document is unchanged. Ask the user before trying the same again.",
    });
  }
  ensureNoTool(store);
  const { kernelStatus, kernelMessage } = store.getState();
  // Only the status "error" refuses. A kernel that is still starting passes, since evaluations
  // wait until it is ready.
  if (kernelStatus === "error") throw new ApiError("internal", `CAD kernel unavailable: ${kernelMessage}`);
}

/**
 * The counterpart of requireTx: for methods that can't be staged, such as opening a project.
 */
export function ensureNoTx(
  { transaction }: SessionRuntime,
  method: string,
  hint = "Commit or cancel the transaction first.",
): void {
  if (!transaction) return;
  throw new ApiError("transactionState", `${method} is not available inside a transaction`, { hint });
}

/** Fails when the document is no longer the one that the client has read. */
export function checkRevision({ revision }: SessionRuntime, { expectedRevision }: ApiParams): void {
  // The check is the client's choice: without a finite number it passes. A client that read
  // revision 7 and sends it while the document is at 8 gets a conflict, with 8 in the details.
  if (!isFiniteNumber(expectedRevision) || expectedRevision === revision) return;
  throw new ApiError("conflict", `Document revision is ${revision}, expected ${expectedRevision}`, {
    hint: "Re-read the document (document.get / features.list) and retry against the current revision.",
    details: { revision },
  });
}

/**
 * The advice to leave out the path goes only to clients of the in-app endpoint; others get the
 * refusal without a hint.
 */
export function requireCapability({ capabilities, server }: ApiSessionHost, needed: ApiCapability, what: string): void {
  if (capabilities.has(needed)) return;
  const hint = 'The in-app endpoint never touches file paths; omit "path" and write/read the bytes in the client.';
  throw new ApiError("permissionDenied", `${what} needs capability ${needed}`, server === "app" ? { hint } : {});
}

/**
 * Returns the open transaction, so callers need no null check of their own.
 */
export function requireTx({ transaction }: SessionRuntime): ApiTransaction {
  if (transaction) return transaction;
  throw new ApiError("transactionState", "No transaction is open", { hint: "Call transaction.begin first." });
}
