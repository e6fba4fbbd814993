import { endsAttempts } from "#kernel/library/describe-error.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { KernelContext } from "./kernel-context.ts";

// For one way of several, and for what the rest can do without. Fatal errors always go on.

/** Null where it fails, for whatever reason. */
export function unlessItFails<Result>({ oc }: Pick<KernelContext, "oc">, work: () => Result): Result | null {
  try {
    return work();
  } catch (error) {
    if (endsAttempts(oc, error)) throw error;
    return null;
  }
}

/** Null where the library fails at it. What would fail the step goes on. */
export function unlessLibraryFails<Result>(
  { isFailure }: Pick<KernelContext, "isFailure">,
  work: () => Result,
): Result | null {
  try {
    return work();
  } catch (error) {
    if (isFailure(error)) throw error;
    return null;
  }
}

/** Null where it would fail the step. */
export async function unlessStepFails<Result>(work: () => Promise<Result>): Promise<Result | null> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    return null;
  }
}
