import type { CombineOperation, NamedShape } from "#kernel/model/kernel-context.ts";

/** What is combined, and how. */
export interface Combination {
  readonly target: NamedShape;
  readonly tool: NamedShape;
  readonly operation: CombineOperation;
}
