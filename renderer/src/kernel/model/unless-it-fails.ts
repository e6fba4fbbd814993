import { isFatalKernelError } from "../library/describe-error.ts";

import type { KernelContext } from "./kernel-context.ts";

/** What the work gives; null where the library fails at it. Failures of the step itself still end that. */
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

/** Null where it fails for whatever reason: there are other ways, or the rest will do without. */
export function unlessItFails<Result>({ oc }: Pick<KernelContext, "oc">, work: () => Result): Result | null {
  try {
    return work();
  } catch (error) {
    if (isFatalKernelError(oc, error)) throw error;
    return null;
  }
}
