/*
 * Lists the rows that the history card shows for a scale step, with the patch that each edit
 * makes. The presence of factors decides between three factor rows and a single one, and the
 * labels of that choice are shared with the tool's badge.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { ScaleFeature } from "#foundation/model/feature-kinds/modeling/scale.ts";
import { componentRows, copyRow, stepChoice } from "#interface/history-cards/common-rows.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

import { SCALING_LABELS } from "./tool.ts";

export function scaleRows(step: ScaleFeature): readonly StepRow[] {
  const { bodyIds, factor, factors, center } = step;
  const factorRow: NumberRow = {
    label: "Factor",
    unit: "",
    value: factor,
    // Typing a number also clears the formula, which would otherwise still stand beside the value.
    patch: (value) => ({ factor: value, factorExpression: undefined }),
  };
  return [
    ...(factors ? componentRows("Factor ", "", factors, (changed) => ({ factors: changed })) : [factorRow]),
    stepChoice(step, {
      label: "Scaling",
      purpose: "uniform",
      value: factors ? "axes" : "uniform",
      labels: SCALING_LABELS,
      choose: (scaling) =>
        scaling === "axes"
          ? { factors: [factor, factor, factor] }
          : { factors: undefined, ...(factors && factors[0] !== factor && factorRow.patch(factors[0])) },
    }),
    ...componentRows("Centre ", "mm", center, (changed) => ({ center: changed })),
    copyRow(step, "Scale"),
    { note: countText(bodyIds.length, "body", "bodies") },
  ];
}
