import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { Hollowing } from "./read-shell.ts";

export interface WallOptions {
  readonly featureId: string;
  readonly thickness: number;
  readonly outward: boolean;
  /** Whether the rounded edge between two openings stays as a post, though it is less round than walls are thick. */
  readonly keepsPosts?: boolean;
  /** Whether the bevels behind which the walls meet in a point come off before. */
  readonly dropsBevels?: boolean;
  /** The same request with splines for sides that the library can't extend: small edges come off these. */
  readonly splined?: Hollowing;
}

/** What each way of building walls starts from. */
export interface ShellJob {
  readonly context: KernelContext;
  readonly state: EvaluationState;
  /** Its walls keep its id and name; it stays as it is. */
  readonly body: BodyRecord;
  /** May have another solid than the body, such as one without its holes. */
  readonly request: Hollowing;
  readonly options: WallOptions;
}
