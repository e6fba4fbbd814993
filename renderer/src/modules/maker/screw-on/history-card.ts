/*
 * Builds the rows for a screw-on step in the history: the advance, two choices for its flags, then
 * the diagnostic notes. Each choice shows a flag as on or off and returns a patch for the step.
 * The units for the notes are read from the preferences when the rows are built.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ScrewOnFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { screwOnDiagnostics } from "../diagnostics/maker-diagnostics.ts";

export const screwOnRows = (
  step: ScrewOnFeature,
  { evaluation }: { readonly evaluation: EvaluationResult },
): readonly StepRow[] => [
  { label: "Advance", unit: "mm", value: step.advance, field: "advance" },
  stepChoice(step, {
    label: "Part",
    purpose: "part",
    value: step.flip ? "on" : "off",
    labels: { off: "As it lies", on: "Turned over" },
    // Off gives undefined, not false, to match screwOnFeature, which leaves out a flag that is not
    // set.
    choose: (value) => ({ flip: value === "on" || undefined }),
  }),
  stepChoice(step, {
    label: "Entry",
    purpose: "entry",
    value: step.otherEnd ? "on" : "off",
    labels: { off: "This end", on: "Other end" },
    choose: (value) => ({ otherEnd: value === "on" || undefined }),
  }),
  ...screwOnDiagnostics(step, evaluation, preferencesStore.getState().units).notes.map((note) => ({ note })),
];
