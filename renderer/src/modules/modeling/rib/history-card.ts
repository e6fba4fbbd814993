/*
 * Lists a rib's thickness, side and number of sketch lines for its history card, with the side
 * labels shared with the tool.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { RibFeature } from "#foundation/model/feature-kinds/modeling/rib.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { RIB_SIDE_LABELS } from "./tool.ts";

export const ribRows = (step: RibFeature): readonly StepRow[] => [
  { label: "Thickness", unit: "mm", value: step.thickness, field: "thickness" },
  stepChoice(step, {
    label: "Side",
    purpose: "side",
    value: step.flip ? "flip" : "body",
    labels: RIB_SIDE_LABELS,
    // The step stores the side as a flag, so the chosen key is turned back into a boolean.
    choose: (side) => ({ flip: side === "flip" }),
  }),
  { note: countText(step.entityIds.length, "sketch line") },
];
