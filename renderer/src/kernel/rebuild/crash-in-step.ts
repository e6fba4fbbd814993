import { describeKernelError } from "#kernel/library/describe-error.ts";
import { KernelFailure } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";

/** Names the step that crashed the library, so that the next worker can build the rest without it. */
export function crashInStep(oc: Oc, error: unknown, hash: string, advice: string): KernelFailure {
  if (error instanceof KernelFailure) return error;
  const reason = describeKernelError(oc, error);
  const message = `The CAD kernel crashed in this step (${reason}); ${advice}`;
  return new KernelFailure(`CAD kernel failure: ${reason}`, { hash, message });
}
