import { errorText } from "#foundation/basics/text/error-text.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import type { JobProgress } from "../job-progress.ts";
import { RELIEF_LIMITS, type Relief, type ReliefGrid, type ReliefLogEntry } from "../relief.ts";
import { evaluateRelief, type ReliefSolid } from "../solid/evaluate-relief.ts";
import { ManifoldUnavailableError } from "../solid/mesh-engine.ts";

export interface FinishedRelief extends ReliefSolid {
  /** What the operation adds to its answer, such as how many samples it changed. */
  readonly extra: object;
}

export function checkGridSize({ nx, ny }: ReliefGrid): void {
  if (nx * ny <= RELIEF_LIMITS.samples) return;
  throw new ApiError("invalidParams", `The grid would have ${nx * ny} samples (at most ${RELIEF_LIMITS.samples})`, {
    hint: "Use a larger px or a smaller outline.",
  });
}

/** The end of every operation: notes it in the relief's log, and makes the solid. */
export async function finishRelief(
  relief: Relief,
  entry: ReliefLogEntry,
  extra: object,
  progress: JobProgress,
): Promise<FinishedRelief> {
  try {
    return { ...(await evaluateRelief({ ...relief, log: [...relief.log, entry] }, progress)), extra };
  } catch (error) {
    if (error instanceof ManifoldUnavailableError) throw error;
    throw new ApiError("internal", `The relief does not evaluate to a solid: ${errorText(error)}`);
  }
}
