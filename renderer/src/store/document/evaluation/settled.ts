import { isPreviewPending } from "#store/tools/active-tool.ts";

import type { DocumentRuntime } from "../document-runtime.ts";
import type { DocumentState } from "../document-state.ts";

/** Resolves once no evaluation, preview or commit check is under way. */
export async function whenSettled(runtime: DocumentRuntime): Promise<void> {
  if (runtime.commitCheck) await runtime.commitCheck.outcome;
  else if (isEvaluating(runtime.get())) await evaluated(runtime);
  else return;
  // What ended one piece of work may have begun the next.
  return whenSettled(runtime);
}

const isEvaluating = ({ evaluationPending, activeTool }: DocumentState): boolean =>
  evaluationPending || isPreviewPending(activeTool);

const evaluated = ({ subscribe }: DocumentRuntime): Promise<void> =>
  new Promise((resolve) => {
    const stop = subscribe((state) => {
      if (isEvaluating(state)) return;
      stop();
      resolve();
    });
  });
