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

/** A step that crashed the library, or never came back from it. */
export interface CrashedStep {
  /** Names the step together with all before it; the same in every worker. */
  readonly hash: string;
  /** What the step fails with from now on. */
  readonly message: string;
}

/** The library is beyond use: the worker has to be replaced. */
export class KernelFailure extends Error {
  override readonly name = "KernelFailure";
  readonly fatal = true;
  readonly step: CrashedStep | undefined;

  constructor(message: string, step?: CrashedStep) {
    super(message);
    this.step = step;
  }
}
