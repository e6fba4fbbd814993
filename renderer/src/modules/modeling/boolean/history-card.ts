/*
 * Builds the rows of a boolean step in the history: three choices and a note with the number of
 * tool bodies. Each `choose` answers just the fields that its choice changes, and the step itself
 * is handed to `stepChoice` beside them.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { BooleanFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { BOOLEAN_LABELS } from "./state.ts";

export const booleanRows = (step: BooleanFeature): readonly StepRow[] => [
  stepChoice(step, {
    label: "Operation",
    purpose: "operation",
    labels: BOOLEAN_LABELS,
    value: step.operation,
    choose: (operation) => ({ operation }),
  }),
  stepChoice(step, {
    label: "Tool bodies",
    purpose: "keep tools",
    labels: { consumed: "Consumed", kept: "Kept" },
    value: step.keepTools ? "kept" : "consumed",
    // Consumed is the default and is held as undefined, not false, as in the tool's own state.
    choose: (value) => ({ keepTools: value === "kept" || undefined }),
  }),
  stepChoice(step, {
    label: "Target",
    purpose: "keep target",
    labels: { modified: "Modified", kept: "Kept (result is a new body)" },
    value: step.keepTarget ? "kept" : "modified",
    // Undefined again stands for the default, here a target that is modified.
    choose: (value) => ({ keepTarget: value === "kept" || undefined }),
  }),
  { note: countText(step.toolBodyIds.length, "tool body", "tool bodies") },
];
