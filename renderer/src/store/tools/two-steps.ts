/*
 * Builds the `steps` function for a draft tool with two labelled steps, reading the current one
 * from the draft.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";

import type { FeatureDraft } from "./active-tool.ts";
import type { DraftSteps } from "./draft-tool.ts";

/** Clicks mean something else in each of its two steps. */
export interface TwoStepDraft extends FeatureDraft {
  readonly step: 0 | 1;
}

export const twoSteps =
  <Draft extends TwoStepDraft>(...labels: readonly [string, string]) =>
  ({ step: current }: Draft): DraftSteps<Draft> => ({
    labels,
    current,
    // Any number is accepted: -1 gives 0, and 5 gives 1.
    go: (draft, step) => withFields<Draft, TwoStepDraft>(draft, { step: step <= 0 ? 0 : 1 }),
  });
