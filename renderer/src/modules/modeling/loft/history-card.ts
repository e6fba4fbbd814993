/*
 * Lists the rows of a loft in the History card, where each choice gives just the fields of the
 * step to change. The values come from the same helpers as the badges of the tool, so both store a
 * loft in the same form. Rows that would have no meaning are left out: the shape below three
 * profiles, the ends of a closed loft, and the connectors when there are none.
 */
import { countsText, countText } from "#foundation/basics/text/count-text.ts";
import type { LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { ChoiceRow, StepRow } from "#interface/history-cards/step-row.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { profileOperationRow } from "../operation/profile-operation-row.ts";

import { CONTINUITY_LABELS, LOFT_ENDS, withContinuity, withMagnitude, type LoftEnd } from "./ends.ts";
import { loftChoices } from "./options.ts";
import { loftWay } from "./way.ts";

export function loftRows(step: LoftFeature, state: DraftSource): readonly StepRow[] {
  const { profiles, guides = [], connectors = [] } = step;
  const { sides, closed } = loftChoices(step);
  return [
    stepChoice(step, { label: "Sides", purpose: "sides", ...sides }),
    {
      note: countsText([
        [profiles.length, "profile"],
        [guides.length, "guide"],
        [connectors.length, "connector"],
      ]),
    },
    ...(profiles.length >= 3 ? [stepChoice(step, { label: "Shape", purpose: "periodic", ...closed })] : []),
    ...(step.periodic ? [] : LOFT_ENDS.flatMap((end) => endRows(step, end))),
    ...(connectors.length > 0 ? [connectorsRow(step, connectors.length)] : []),
    profileOperationRow(step, profiles, state, () => loftWay(step, state.evaluation)),
  ];
}

function endRows(step: LoftFeature, { end, label }: LoftEnd): readonly StepRow[] {
  const condition = step[end];
  const continuityRow = stepChoice(step, {
    label,
    purpose: `${end} continuity`,
    value: condition?.continuity ?? "none",
    labels: CONTINUITY_LABELS,
    // For the start, "g1" gives { start: { continuity: "g1" } } and keeps a magnitude already set,
    // while "none" gives { start: undefined }.
    choose: (continuity) => ({ [end]: withContinuity(condition, continuity) }),
  });
  // G0 is stored as no condition, so there is no magnitude to edit.
  if (!condition) return [continuityRow];
  return [
    continuityRow,
    {
      label: `${label} magnitude`,
      unit: "×",
      value: condition.magnitude ?? 1,
      // A magnitude of 1 is left out of the step, and the row then shows 1 again through its
      // fallback.
      patch: (magnitude) => ({ [end]: withMagnitude(condition, magnitude) }),
    },
  ];
}

/**
 * A step holds the points but not the turns behind them, so the card can only keep or remove
 * connectors. The value is fixed at "keep" because the whole row goes once they are removed.
 */
const connectorsRow = (step: LoftFeature, count: number): ChoiceRow =>
  stepChoice(step, {
    label: "Connectors",
    purpose: "connectors",
    value: "keep",
    labels: { keep: countText(count, "connector"), remove: "Remove" },
    choose: (wish) => (wish === "remove" ? { connectors: undefined } : {}),
  });
