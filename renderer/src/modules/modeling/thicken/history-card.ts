/*
 * Lists the rows of a thicken step's history card: thickness, direction and operation. The
 * direction labels are those of the tool's badge.
 */
import { THICKEN_OPERATIONS, type ThickenFeature } from "#foundation/model/feature-kinds/modeling/thicken.ts";
import { operationRow, stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { THICKEN_DIRECTION_LABELS } from "./tool.ts";

/**
 * The operation row gets the body of the first face through a function. A step made from a sketch
 * profile has no such body and gives undefined.
 */
export const thickenRows = (step: ThickenFeature): readonly StepRow[] => [
  { label: "Thickness", unit: "mm", value: step.thickness, field: "thickness" },
  stepChoice(step, {
    label: "Direction",
    purpose: "direction",
    value: step.direction,
    labels: THICKEN_DIRECTION_LABELS,
    choose: (direction) => ({ direction }),
  }),
  operationRow(step, THICKEN_OPERATIONS, () =>
    step.source.kind === "faces" ? step.source.faces[0]?.bodyId : undefined,
  ),
];
