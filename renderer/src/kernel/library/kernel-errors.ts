import type { ErrorRefs } from "#foundation/model/evaluation/evaluation-result.ts";

/** The ordinary failure of one step, in the user's words; the other steps go on. */
export class FeatureError extends Error {
  override readonly name = "FeatureError";
  readonly refs: ErrorRefs | undefined;

  constructor(message: string, refs?: ErrorRefs) {
    super(message);
    this.refs = refs;
  }
}

/** The library is beyond use: the worker has to be replaced. */
export class KernelFailure extends Error {
  override readonly name = "KernelFailure";
  readonly fatal = true;
}
