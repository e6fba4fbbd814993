/*
 * Creates, changes and removes the checks of a document. Creating and updating only validate and
 * give back a record in its stored form. Adding, changing and removing also read the current list
 * from the document store and hand a whole new list to one commit function. A refusal is thrown
 * with a code: "invalidParams" for bad input, "busy" when the store does not take the commit.
 */
import { CodedError } from "#foundation/basics/text/coded-error.ts";
import { documentStore } from "#store/document/document-store.ts";
import { newRecordId } from "#store/document/new-record-id.ts";
import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";

import { getCheckKind, listCheckKinds, type CheckKind, type CheckParams } from "./check-kinds.ts";
import { checkParamsProblems } from "./check-params.ts";
import { checkRecordProblem, MAX_CHECKS, normalizeCheckRecord, type CheckRecord } from "./check-record.ts";

/** Why an edit of the checks was refused; the document is as it was. */
export class CheckEditError extends CodedError<"busy"> {
  override readonly name = "CheckEditError";
}

export interface CheckOptions {
  readonly name?: string;
  readonly enabled?: boolean;
}

/**
 * The kind must be registered, since its own rules decide whether the parameters are valid. The
 * caller still has to commit the record.
 */
export function createCheck(
  kind: string,
  params: CheckParams,
  existing: readonly CheckRecord[],
  options: CheckOptions = {},
): CheckRecord {
  const definition = getCheckKind(kind);
  if (!definition) {
    const known = listCheckKinds().map((each) => each.kind);
    throw new CheckEditError(`Unknown check kind "${kind}" (known: ${known.join(", ")})`, "invalidParams");
  }
  refuseInvalidParams(definition, params);
  return storedForm({ id: newRecordId("check", 6, existing), kind, params, ...options });
}

export interface CheckPatch {
  /** Replace the former ones as a whole. */
  readonly params?: CheckParams;
  /** Null removes it. */
  readonly name?: string | null;
  readonly enabled?: boolean;
}

/**
 * A record of an unregistered kind can be edited too; its parameters then only have to pass the
 * general rules for stored records.
 */
export function updateCheck(record: CheckRecord, { params, name, enabled }: CheckPatch): CheckRecord {
  const kind = getCheckKind(record.kind);
  // Only new parameters are checked, so a check whose stored ones no longer satisfy its kind can
  // still be renamed or disabled.
  if (kind && params) refuseInvalidParams(kind, params);
  // Undefined fields are left out of the spread, as they would overwrite the record's values. A
  // null name becomes empty, which the stored form drops.
  return storedForm({
    ...record,
    ...(params && { params }),
    ...(name !== undefined && { name: name ?? "" }),
    ...(enabled !== undefined && { enabled }),
  });
}

/** One step of undo. */
export function commitChecksOrThrow(checks: readonly CheckRecord[]): void {
  if (checks.length > MAX_CHECKS) {
    throw new CheckEditError(`A document holds at most ${MAX_CHECKS} checks.`, "invalidParams");
  }
  if (documentStore.getState().commitChecks(checks)) return;
  // The store only says that it refused. A blocking lease is looked for first; without one, the
  // cause is taken to be a tool or sketch.
  const message = leaseBlocksEdits() ? leaseBusyMessage() : "Finish or cancel the active tool or sketch first.";
  throw new CheckEditError(message, "busy");
}

export function addCheck(kind: string, params: CheckParams, options?: CheckOptions): CheckRecord {
  const { checks } = documentStore.getState();
  const check = createCheck(kind, params, checks, options);
  commitChecksOrThrow([...checks, check]);
  return check;
}

/**
 * The patch is laid over the record passed in, not the one in the store, so pass the current one.
 * Its place in the list stays the same.
 */
export function changeCheck(check: CheckRecord, patch: CheckPatch): CheckRecord {
  const changed = updateCheck(check, patch);
  commitChecksOrThrow(documentStore.getState().checks.map((each) => (each.id === check.id ? changed : each)));
  return changed;
}

export function removeCheck(check: CheckRecord): CheckRecord {
  commitChecksOrThrow(documentStore.getState().checks.filter(({ id }) => id !== check.id));
  return check;
}

/**
 * Reports the first problem only. Unlike a run, which checks leniently, an edit refuses properties
 * that the schema does not know.
 */
function refuseInvalidParams(kind: CheckKind, params: CheckParams): void {
  const [problem] = checkParamsProblems(kind, params);
  if (problem !== undefined) throw new CheckEditError(problem, "invalidParams");
}

/** Refuses what could not be read back, such as a name that is too long. */
function storedForm(record: CheckRecord): CheckRecord {
  const stored = normalizeCheckRecord(record);
  const problem = checkRecordProblem(stored);
  if (problem) throw new CheckEditError(`${problem.path.slice(1)}: ${problem.message}`, "invalidParams");
  return stored;
}
