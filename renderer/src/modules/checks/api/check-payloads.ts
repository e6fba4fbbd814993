/*
 * Turns check records and run results into the plain objects that the API sends. Optional fields
 * without a value are left out rather than sent as undefined.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { checkDisplayName } from "#store/checks/check-display-name.ts";
import { getCheckKind, type BodyNames } from "#store/checks/check-kinds.ts";
import type { CheckRecord } from "#store/checks/check-record.ts";
import type { CheckRunResult } from "#store/checks/run-checks.ts";

/**
 * `enabled` is spelled out even when the record lacks it, which means true. `supported` appears
 * only as false, for a kind that isn't registered here.
 */
export const checkSummary = (check: CheckRecord, bodyName: BodyNames) => ({
  id: check.id,
  kind: check.kind,
  ...(check.name !== undefined && { name: check.name }),
  displayName: checkDisplayName(check, bodyName),
  params: check.params,
  enabled: check.enabled !== false,
  ...(!getCheckKind(check.kind) && { supported: false }),
});

/** The form in which a result leaves the program. */
export function checkResultPayload({ id, kind, name, state, outcome, ms }: CheckRunResult) {
  // A result may come without an outcome, and then only the fields of the run itself remain. A
  // null value is sent as null, unlike an undefined one.
  const { value, unit, expected, message, locations, details } = outcome ?? {};
  return {
    id,
    kind,
    name,
    status: state,
    ...(value !== undefined && { value: value === null ? null : roundTo(value, 6) }),
    ...(unit !== undefined && { unit }),
    ...(expected && { expected }),
    ...(message !== undefined && { message }),
    ...(locations && { locations }),
    ...(details && { details }),
    ms: roundTo(ms, 1),
  };
}
