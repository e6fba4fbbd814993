/*
 * Turns a stored draft step into the rows of its history card: an editable angle, the pull
 * direction and a note.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { DraftFeature } from "#foundation/model/feature-kinds/modeling/draft.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

export function draftAngleRows(step: DraftFeature): readonly StepRow[] {
  const { faces, neutral, angle, flip } = step;
  // An XY plane with offset 2.5 reads "XY at 2.5 mm".
  const plane = neutral.kind === "plane" ? `${neutral.plane} at ${formatMm(neutral.offset)} mm` : "face";
  return [
    { label: "Angle", unit: "°", value: angle, field: "angle", signed: true },
    stepChoice(step, {
      label: "Pull direction",
      purpose: "pull direction",
      value: flip ? "flip" : "normal",
      labels: { normal: "Away from neutral", flip: "Reversed" },
      // Writes true or false, while a step without the field reads as not reversed.
      choose: (pull) => ({ flip: pull === "flip" }),
    }),
    { note: `${countText(faces.length, "face")}, neutral ${plane}` },
  ];
}
