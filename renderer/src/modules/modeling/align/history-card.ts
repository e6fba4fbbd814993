/*
 * Turns a stored align step into the editable rows of its History card. The shape kind that both
 * references share selects the rows, and each row returns a patch with just the field it changes.
 * Names and values of the options come from alignChoices, as they do for the tool's badges.
 */
import { alignEnds, type AlignFeature } from "#foundation/model/feature-kinds/modeling/align.ts";
import { commonShapeKind, referenceShapeKind } from "#foundation/model/references/align-reference.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

import { alignChoices } from "./options.ts";
import { shiftWith } from "./slide.ts";

const PROFILE_LABELS = { opposed: "Lying on it", flush: "Flipped" } as const;

export function alignRows(step: AlignFeature): readonly StepRow[] {
  const { from, to } = alignEnds(step);
  const kind = from && to && commonShapeKind(from, to);
  // Two centres leave nothing to set, and a step that lacks a reference can't be described, so
  // both give an empty card.
  if (!from || !to || kind === "point") return [];
  const { faces, axes, position } = alignChoices(step);
  const offset: NumberRow = { label: "Offset", unit: "mm", value: step.offset, patch: (value) => ({ offset: value }) };
  const turn: NumberRow = {
    label: "Turn",
    unit: "°",
    value: step.turn ?? 0,
    // Typing 0 clears the field, and `step.turn ?? 0` shows it as 0 again.
    patch: (value) => ({ turn: value || undefined }),
  };
  const centre = stepChoice(step, { purpose: "centre", ...position });
  if (kind === "line")
    return [offset, turn, stepChoice(step, { label: "Axis", purpose: "direction", ...axes }), centre];
  if (kind !== "plane") return referenceShapeKind(to) === "point" ? [offset, centre] : [offset, turn, centre];
  const labels = from.kind === "sketch" ? PROFILE_LABELS : faces.labels;
  return [
    { ...offset, label: "Gap" },
    slideRow(step, 0),
    slideRow(step, 1),
    turn,
    stepChoice(step, { purpose: "direction", ...faces, labels }),
    centre,
  ];
}

const slideRow = ({ shift }: AlignFeature, index: 0 | 1): NumberRow => ({
  label: `Slide ${index + 1}`,
  unit: "mm",
  value: shift?.[index] ?? 0,
  // Starting from the stored shift keeps the other part: 5 typed as Slide 2 on [3, 0] gives [3,
  // 5].
  patch: (value) => ({ shift: shiftWith(shift, index, value) }),
});
