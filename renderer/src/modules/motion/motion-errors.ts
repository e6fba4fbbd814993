type MotionErrorCode = "invalidParams" | "notFound" | "conflict" | "unsupported";

/** One sentence for the user, and the code that an agent is told. */
export class MotionError extends Error {
  readonly code: MotionErrorCode;

  constructor(message: string, code: MotionErrorCode = "invalidParams") {
    super(message);
    this.code = code;
  }
}

export class MotionEditError extends MotionError {
  override readonly name = "MotionEditError";
}

export class MotionSweepError extends MotionError {
  override readonly name = "MotionSweepError";
}
