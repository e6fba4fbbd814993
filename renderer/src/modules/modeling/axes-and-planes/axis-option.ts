import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { WORLD_AXES, type AxisRef, type WorldAxis } from "#foundation/model/references/axis-refs.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftBadge } from "#store/tools/draft-tool.ts";

const PICKED_AXIS_LABELS = { edge: "Edge", sketchLine: "Sketch line", construction: "Construction axis" } as const;

/** Every axis that was clicked has one value, since choosing it changes nothing. */
export const axisChoice = (axis: AxisRef): WorldAxis | "edge" => (axis.kind === "world" ? axis.axis : "edge");

interface AxisDraft extends FeatureDraft {
  readonly axis: AxisRef | null;
}

/** The world axes, beside the axis that was clicked; `place` says where a chosen one runs. */
export const axisBadge = <Draft extends AxisDraft>(
  ariaLabel: string,
  { axis }: Draft,
  place: (letter: WorldAxis, draft: Draft, evaluation: EvaluationResult) => AxisRef,
): DraftBadge<Draft> => ({
  ariaLabel,
  label: "Axis",
  value: axis ? axisChoice(axis) : "",
  options: [
    ...WORLD_AXES.map((value) => ({ value, label: value })),
    ...(axis && axis.kind !== "world" ? [{ value: "edge", label: PICKED_AXIS_LABELS[axis.kind] }] : []),
  ],
  apply(draft, value, evaluation) {
    const letter = WORLD_AXES.find((each) => each === value);
    return letter ? withFields<Draft, AxisDraft>(draft, { axis: place(letter, draft, evaluation) }) : draft;
  },
});
