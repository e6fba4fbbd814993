/** Somebody stopped what the kernel did beside the evaluations. */
export class QueryCancelledError extends Error {
  override readonly name = "QueryCancelledError";

  /** `what` names it, as in "the distance query". */
  constructor(what: string) {
    super(`${what.slice(0, 1).toUpperCase()}${what.slice(1)} was cancelled`);
  }
}
