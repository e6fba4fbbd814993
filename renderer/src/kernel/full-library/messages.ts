import type { FullOc } from "./worker/full-oc.ts";
import type { OPERATIONS } from "./worker/operations.ts";

type Operations = typeof OPERATIONS;

export type OperationName = keyof Operations;

export type InputOf<Name extends OperationName> = Operations[Name] extends (
  oc: FullOc,
  ...input: infer Input
) => unknown
  ? Input
  : never;

export type AnswerOf<Name extends OperationName> = ReturnType<Operations[Name]>;

export interface FullLibraryRequest<Name extends OperationName = OperationName> {
  readonly name: Name;
  readonly input: InputOf<Name>;
}

/** The worker says once that it has loaded or failed to, and then answers one request after the other. */
export type FullLibraryResponse<Answer> =
  | { readonly type: "answer"; readonly answer: Answer; readonly heapBytes: number }
  | { readonly type: "failure"; readonly message: string; readonly isBug?: boolean };
