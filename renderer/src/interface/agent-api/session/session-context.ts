/*
 * Gathers one session's store, kernel, host and lease, and the helpers that need them, into a
 * single object for method handlers. Most members just pass the bound session on. The lease
 * members and the id allocation add rules of their own, which depend on the tool the user has open
 * and on the staged steps.
 */
import { followModel } from "#foundation/sketch-solver/follow-model.ts";

import { ApiError } from "../errors/api-error.ts";

import { evaluateSteps } from "./evaluate-steps.ts";
import { workingSelection } from "./methods/selection-methods.ts";
import type { SessionContext } from "./methods/session-method.ts";
import { activeFeatures, committedEvaluation, readEvaluation, readFeatures } from "./read-scope.ts";
import { ensureNoTool, ensureNoTx, ensureWritable, requireCapability } from "./session-checks.ts";
import type { SessionRuntime } from "./session-runtime.ts";
import { writeFeatures } from "./write-features.ts";

/** What the methods of a session get to work with. */
export function createSessionContext(session: SessionRuntime): SessionContext {
  const { store, kernel, host, lease } = session;
  return {
    session,
    store,
    kernel,
    host,
    state: store.getState,
    // A function rather than a value, because the number moves on while a handler is at work.
    revision: () => session.revision,
    selection: () => workingSelection(session),
    lease: {
      status: () => lease.status(),
      acquire(label) {
        // Locked out, the user couldn't finish what the client would wait for.
        if (!lease.status().mine) ensureNoTool(store);
        lease.acquire(label);
        return lease.status();
      },
      release() {
        // Staged changes still need the lease when they are committed, so an open transaction
        // blocks the release.
        if (session.transaction) {
          throw new ApiError("transactionState", "A transaction is open", {
            hint: "Commit or cancel the transaction before releasing the lease.",
          });
        }
        lease.drop();
        return lease.status();
      },
    },
    ensureWritable: () => ensureWritable(session),
    transactionOpen: () => session.transaction !== null,
    ensureNoTx: (method, hint) => ensureNoTx(session, method, hint),
    requireCapability: (capability, what) => requireCapability(host, capability, what),
    kernelReady: () => kernel.whenReady(),
    capabilities: () => kernel.status.capabilities ?? null,
    // Follows the model with the store's state at the time of the call, then evaluates.
    evaluate: (features, touched) => evaluateSteps(kernel, followModel(features, store.getState()), touched),
    readFeatures: (params) => readFeatures(session, params),
    activeFeatures: (params) => activeFeatures(session, params),
    readEvaluation: (params) => readEvaluation(session, params),
    committedEvaluation: () => committedEvaluation(session),
    write: (method, stage) => writeFeatures(session, method, stage),
    allocateFeatureId(prefix) {
      // Staged steps are not in the store yet, so their ids are reserved here; otherwise two
      // creates in one transaction could get the same id. Without a transaction the set is empty.
      const reserved = new Set(session.transaction?.staged.map(({ id }) => id));
      return store.getState().allocateFeatureId(prefix, reserved);
    },
  };
}
