/*
 * Sums up the enabled checks as a short count, a tone and a title. Being out of date outranks
 * failing, which outranks passing.
 */
import type { CheckRecord } from "#store/checks/check-record.ts";
import { summarizeChecks, type CheckRunResult } from "#store/checks/run-checks.ts";

export interface ChecksBadge {
  readonly text: string;
  readonly tone: "pass" | "fail" | "stale";
  readonly title: string;
}

/** How the enabled checks stand; null without any. */
export function checksBadge(
  checks: readonly CheckRecord[],
  results: ReadonlyMap<string, CheckRunResult>,
  isStale: boolean,
): ChecksBadge | null {
  const enabled = checks.filter((check) => check.enabled !== false);
  if (enabled.length === 0) return null;
  // Checks without a result drop out here, so total can be less than the number enabled.
  const { total, passed, failed, errors } = summarizeChecks(enabled.flatMap(({ id }) => results.get(id) ?? []));
  const text = `${passed}/${enabled.length}`;
  // With three checks enabled and two results, both passed, the text is "2/3" and the tone stale,
  // not pass.
  if (isStale || total < enabled.length) {
    return { text, tone: "stale", title: "Checks: out of date, re-evaluated in the background" };
  }
  return failed + errors > 0
    ? { text, tone: "fail", title: `Checks: ${failed + errors} of ${total} not met` }
    : { text, tone: "pass", title: `Checks: all ${total} met` };
}
