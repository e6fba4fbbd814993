/** Why an exploded view was refused: one sentence for the user, and the code that an agent is told. */
export class ExplodeEditError extends Error {
  override readonly name = "ExplodeEditError";
  readonly code: "invalidParams" | "notFound" | "conflict";

  constructor(message: string, code: ExplodeEditError["code"] = "invalidParams") {
    super(message);
    this.code = code;
  }
}
