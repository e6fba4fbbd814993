import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { KernelContext } from "./kernel-context.ts";

type Services = Pick<KernelContext, "isFailure" | "describeError">;

/** Runs work of the library, and puts what that throws into the words "{operation} failed: …". */
export const failingAs = <Result>(context: Services, operation: string, work: () => Result): Result =>
  reworded(context, `${operation} failed`, work);

/** Likewise, with other words before the colon. */
export function reworded<Result>(context: Services, words: string, work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    throw asFailure(context, words, error);
  }
}

/** What to throw for an error that was caught: failures of the step and fatal errors stay as they are. */
export const asFailure = ({ isFailure, describeError }: Services, words: string, error: unknown): unknown =>
  isFailure(error) ? error : new FeatureError(`${words}: ${describeError(error)}`);
