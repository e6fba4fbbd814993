/*
 * Queues calls to the CAD library on a single promise, so that a call starts only when the one
 * before it has settled. The first fatal error is kept, and every later call gets that same object
 * without being run.
 */
import { describeKernelError, isFatalKernelError, isKernelBug } from "#kernel/library/describe-error.ts";
import { KernelFailure } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { kernelBugs } from "#kernel/library/report-kernel-bug.ts";

/** Runs calls strictly one after the other, until one of them breaks the library: from then on all fail alike. */
export class CallChain {
  readonly #oc: Oc;
  #tail: Promise<unknown> = Promise.resolve();
  #failure: KernelFailure | null = null;

  constructor(oc: Oc) {
    this.#oc = oc;
  }

  run<Result>(call: () => Result | Promise<Result>): Promise<Result> {
    const result = this.#tail.then(() => this.#guard(call));
    // The tail swallows the failure, or else one rejected call would keep all later ones from
    // running; the caller still gets it from the result.
    this.#tail = result.catch(() => {});
    return result;
  }

  async #guard<Result>(call: () => Result | Promise<Result>): Promise<Result> {
    if (this.#failure) throw this.#failure;
    try {
      return await call();
    } catch (error) {
      const description = describeKernelError(this.#oc, error);
      if (isFatalKernelError(this.#oc, error)) {
        this.#failure =
          error instanceof KernelFailure ? error : new KernelFailure(`CAD kernel failure: ${description}`);
        throw this.#failure;
      }
      if (isKernelBug(error)) kernelBugs.report(error);
      throw error instanceof Error ? error : new Error(description);
    }
  }
}
