import { CodedError } from "#foundation/basics/text/coded-error.ts";

/** Why an exploded view was refused. */
export class ExplodeEditError extends CodedError<"notFound" | "conflict"> {
  override readonly name = "ExplodeEditError";
}
