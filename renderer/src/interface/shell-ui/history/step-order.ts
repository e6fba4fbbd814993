/*
 * Checks and carries out the move of one step within the history. Both functions read the target
 * as the index the step has afterwards, and validation should come first, because the move itself
 * looks at no dependencies.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { stepUses } from "./step-dependencies.ts";

type Verdict = { readonly ok: true } | { readonly ok: false; readonly reason: string };

const refused = (reason: string): Verdict => ({ ok: false, reason });

/** A step passes neither what it uses nor what uses it. */
export function validateStepMove(features: readonly FeatureRecord[], from: number, to: number): Verdict {
  const step = features[from];
  if (!step) return refused("That step no longer exists.");
  if (to < 0 || to >= features.length) return refused("Invalid position.");
  // Moving up from 3 to 1 passes the steps 1 and 2. Moving down makes this slice empty, and the
  // one below takes over.
  const used = features.slice(to, from).find((other) => stepUses(step, other));
  if (used) return refused(`"${step.name}" uses "${used.name}", so it must stay after it.`);
  const user = features.slice(from + 1, to + 1).find((other) => stepUses(other, step));
  if (user) return refused(`"${user.name}" uses "${step.name}", so "${step.name}" must stay before it.`);
  return { ok: true };
}

export function moveStep(features: readonly FeatureRecord[], from: number, to: number): readonly FeatureRecord[] {
  const step = features[from];
  // Taking A out of A, B, C, D and inserting at 2 gives B, C, A, D. A negative index would count
  // from the end, hence the lower bound.
  return step ? features.toSpliced(from, 1).toSpliced(Math.max(0, to), 0, step) : features;
}
