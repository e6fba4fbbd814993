/** Why an edit or a lookup of the assembly was refused, in one sentence for the user. */
export class AssemblyEditError extends Error {
  override readonly name = "AssemblyEditError";
  readonly code: "invalidParams" | "notFound" | "conflict";

  constructor(message: string, code: AssemblyEditError["code"] = "invalidParams") {
    super(message);
    this.code = code;
  }
}

export function refuseEdit(message: string, code?: AssemblyEditError["code"]): never {
  throw new AssemblyEditError(message, code);
}
