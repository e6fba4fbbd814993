export class CompareInputError extends Error {
  override readonly name = "CompareInputError";
}

export class CompareCancelledError extends Error {
  override readonly name = "CompareCancelledError";

  constructor() {
    super("cancelled");
  }
}

/** By the name, since the class is lost on the way from a worker. */
export const isInputRefusal = (error: unknown): error is Error =>
  error instanceof Error && error.name === "CompareInputError";
