/*
 * Gathers the groups of method handlers into one map from method name to handler.
 */
import { EXPORT_METHODS } from "../../exports/export-methods.ts";

import { FEATURE_METHODS } from "./feature-methods.ts";
import { PROJECT_METHODS } from "./project-methods.ts";
import { READ_METHODS } from "./read-methods.ts";
import { SELECTION_METHODS } from "./selection-methods.ts";
import type { SessionMethods } from "./session-method.ts";
import { TRANSACTION_METHODS } from "./transaction-methods.ts";

/**
 * Names must differ across groups: a Map keeps the last entry for a key, so a later group would
 * replace an earlier one's handler.
 */
const GROUPS: readonly SessionMethods[] = [
  READ_METHODS,
  SELECTION_METHODS,
  FEATURE_METHODS,
  TRANSACTION_METHODS,
  EXPORT_METHODS,
  PROJECT_METHODS,
];

/** Serves the methods that the contract lists without a handler. */
export const SESSION_METHODS = new Map(GROUPS.flatMap((methods) => Object.entries(methods)));
