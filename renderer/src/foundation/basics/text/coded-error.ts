/** Why something was refused: one sentence for the user, and the code that an agent is told. */
export class CodedError<Code extends string> extends Error {
  readonly code: Code | "invalidParams";

  constructor(message: string, code: Code | "invalidParams" = "invalidParams") {
    super(message);
    this.code = code;
  }
}
