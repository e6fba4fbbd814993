import { FeatureError } from "../library/kernel-errors.ts";
import type { KernelContext } from "../model/kernel-context.ts";

/** Runs work of the library, and puts what that throws into the words "{operation} failed: …". */
export function failingAs<Result>(
  { isFailure, describeError }: Pick<KernelContext, "isFailure" | "describeError">,
  operation: string,
  work: () => Result,
): Result {
  try {
    return work();
  } catch (error) {
    if (isFailure(error)) throw error;
    throw new FeatureError(`${operation} failed: ${describeError(error)}`);
  }
}
