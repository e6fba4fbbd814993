import { errorText } from "#foundation/basics/text/error-text.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";

import { checkDisplayName } from "./check-display-name.ts";
import { checkFingerprint } from "./check-fingerprint.ts";
import { getCheckKind, type CheckKind, type CheckRunContext } from "./check-kinds.ts";
import { checkError, type CheckOutcome } from "./check-outcome.ts";
import { checkParamsProblems } from "./check-params.ts";
import type { CheckRecord } from "./check-record.ts";

export interface CheckRunResult {
  readonly id: string;
  readonly kind: string;
  /** As it is shown. */
  readonly name: string;
  readonly state: CheckOutcome["status"] | "unsupported" | "disabled";
  /** Absent for a disabled check. */
  readonly outcome?: CheckOutcome;
  /** How long the evaluation took. */
  readonly ms: number;
  /** Empty when the result is not to be taken over. */
  readonly fingerprint: string;
  /** Taken over from the run before. */
  readonly reused?: true;
  /** Evaluated while the kernel was not ready. */
  readonly withoutKernel?: true;
  /** The steps that failed in the model, where the evaluation came to an error: they may be the cause. */
  readonly failedSteps?: EvaluationResult["errors"];
}

export interface CheckRunOptions {
  /** The results of the run before, by check. */
  readonly previous?: ReadonlyMap<string, CheckRunResult>;
  /** Awaited before each check that takes the kernel or a worker. */
  readonly beforeBackgroundCheck?: () => Promise<void>;
  readonly onResult?: (result: CheckRunResult, done: number, total: number) => void;
}

export const CHECK_COST_ORDER: Readonly<Record<CheckKind["cost"], number>> = { instant: 0, kernel: 1, worker: 2 };

const costOf = ({ kind }: CheckRecord): CheckKind["cost"] => getCheckKind(kind)?.cost ?? "instant";

/**
 * Evaluates one check after the other, the cheap ones first, and takes over what cannot have changed. The results are
 * in the order of the checks; those that a cancelled run did not reach are missing.
 */
export async function runChecks(
  checks: readonly CheckRecord[],
  context: CheckRunContext,
  { previous, beforeBackgroundCheck, onResult }: CheckRunOptions = {},
): Promise<readonly CheckRunResult[]> {
  const results: (CheckRunResult | undefined)[] = checks.map(() => undefined);
  const queue = [...checks.entries()].toSorted(
    ([, a], [, b]) => CHECK_COST_ORDER[costOf(a)] - CHECK_COST_ORDER[costOf(b)],
  );
  let done = 0;
  // oxlint-disable no-await-in-loop -- so that a newer model can stop the run between two checks
  for (const [index, check] of queue) {
    if (context.cancelled()) break;
    let result = reusedResult(check, previous?.get(check.id), context);
    if (!result) {
      if (costOf(check) !== "instant" && check.enabled !== false) await beforeBackgroundCheck?.();
      if (context.cancelled()) break;
      result = await runCheck(check, context);
    }
    results[index] = result;
    done += 1;
    onResult?.(result, done, checks.length);
  }
  return results.filter((result) => result !== undefined);
}

/** Never fails for what is wrong with the check, its bodies or its kind's evaluation: that becomes the result. */
export async function runCheck(check: CheckRecord, context: CheckRunContext): Promise<CheckRunResult> {
  const { id, params } = check;
  const kind = getCheckKind(check.kind);
  const common = { id, kind: check.kind, name: checkDisplayName(check, context.bodyName), ms: 0 };
  if (!kind) {
    const outcome = checkError(`This app does not know the check kind "${check.kind}".`);
    return { ...common, state: "unsupported", outcome, fingerprint: "" };
  }
  const { fingerprint, refusal } = inspect(kind, params, context);
  if (check.enabled === false) return { ...common, state: "disabled", fingerprint };
  if (refusal !== undefined) return { ...common, state: "error", outcome: checkError(refusal), fingerprint };

  const start = performance.now();
  const outcome = await evaluate(kind, params, context);
  return {
    ...common,
    state: outcome.status,
    outcome,
    ms: performance.now() - start,
    fingerprint,
    ...(context.kernel === null && { withoutKernel: true }),
    ...(outcome.status === "error" && { failedSteps: context.evaluation.errors }),
  };
}

interface Inspection {
  readonly fingerprint: string;
  /** Why the check can't be evaluated. */
  readonly refusal?: string;
}

function inspect(kind: CheckKind, params: CheckRecord["params"], context: CheckRunContext): Inspection {
  const [problem] = checkParamsProblems(kind, params, { lenient: true });
  // The kind's functions rely on its schema; the parameters alone decide about this result.
  if (problem !== undefined) {
    return { fingerprint: `${kind.kind}|${JSON.stringify(params)}`, refusal: `Invalid parameters: ${problem}` };
  }
  try {
    const fingerprint = checkFingerprint(kind, params, context);
    const missing = kind.dependsOn(params)?.filter((id) => !findBody(context.evaluation, id)) ?? [];
    if (missing.length === 0) return { fingerprint };
    const subject =
      missing.length === 1 ? "A body it refers to no longer exists" : "Bodies it refers to no longer exist";
    return { fingerprint, refusal: `${subject} (${missing.join(", ")}).` };
  } catch (error) {
    return { fingerprint: "", refusal: failureText(error) };
  }
}

async function evaluate(
  kind: CheckKind,
  params: CheckRecord["params"],
  context: CheckRunContext,
): Promise<CheckOutcome> {
  try {
    return await kind.evaluate(params, context);
  } catch (error) {
    return checkError(failureText(error));
  }
}

const failureText = (error: unknown): string => `Could not evaluate: ${errorText(error)}`;

/** The former result, if the check would give it again. */
function reusedResult(
  check: CheckRecord,
  former: CheckRunResult | undefined,
  context: CheckRunContext,
): CheckRunResult | undefined {
  const kind = getCheckKind(check.kind);
  if (!former || !kind || check.enabled === false || former.state === "disabled") return undefined;
  // What failed for want of the kernel may succeed now.
  if (former.state === "error" && former.withoutKernel && context.kernel) return undefined;
  // The kernel exports no body while any step fails, also one that leaves the body as it is.
  if (former.failedSteps && !sameContent(former.failedSteps, context.evaluation.errors)) return undefined;
  const { fingerprint } = inspect(kind, check.params, context);
  if (fingerprint === "" || fingerprint !== former.fingerprint) return undefined;
  return { ...former, name: checkDisplayName(check, context.bodyName), ms: 0, reused: true };
}

export interface CheckSummary {
  readonly total: number;
  readonly passed: number;
  readonly failed: number;
  readonly errors: number;
  readonly disabled: number;
}

export function summarizeChecks(results: readonly CheckRunResult[]): CheckSummary {
  const count = (...states: readonly CheckRunResult["state"][]): number =>
    results.filter(({ state }) => states.includes(state)).length;
  return {
    total: results.length,
    passed: count("pass"),
    failed: count("fail"),
    errors: count("error", "unsupported"),
    disabled: count("disabled"),
  };
}
