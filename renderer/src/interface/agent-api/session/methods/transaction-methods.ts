/*
 * Hands the transaction and history methods on to functions that work on the session runtime.
 * Begin and commit also take the client's params; undo and redo share one function and differ by
 * direction.
 */
import {
  beginTransaction,
  cancelTransaction,
  commitTransaction,
  previewTransaction,
  undoOrRedo,
} from "../transaction.ts";

import type { SessionMethods } from "./session-method.ts";

export const TRANSACTION_METHODS: SessionMethods = {
  "transaction.begin": ({ session }, params) => beginTransaction(session, params),
  "transaction.preview": ({ session }) => previewTransaction(session),
  "transaction.commit": ({ session }, params) => commitTransaction(session, params),
  "transaction.cancel": ({ session }) => cancelTransaction(session),
  "history.undo": ({ session }) => undoOrRedo(session, "undo"),
  "history.redo": ({ session }) => undoOrRedo(session, "redo"),
};
