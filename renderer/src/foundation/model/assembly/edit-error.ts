import { CodedError } from "#foundation/basics/text/coded-error.ts";

/** Why an edit or a lookup of the assembly was refused. */
export class AssemblyEditError extends CodedError<"notFound" | "conflict"> {
  override readonly name = "AssemblyEditError";
}

export function refuseEdit(message: string, code?: AssemblyEditError["code"]): never {
  throw new AssemblyEditError(message, code);
}
