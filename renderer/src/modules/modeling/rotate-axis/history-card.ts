/*
 * Builds the history card of a rotation from the counts of its targets, the angle, the copy flag
 * and the axis.
 */
import { countsText } from "#foundation/basics/text/count-text.ts";
import type { RotateAxisFeature } from "#foundation/model/feature-kinds/modeling/rotate-axis.ts";
import { copyRow } from "#interface/history-cards/common-rows.ts";
import { axisWords } from "#interface/history-cards/reference-words.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { targetCounts } from "./targets.ts";

export function rotateAxisRows(step: RotateAxisFeature): readonly StepRow[] {
  const { bodies, sketches, datums, faces, edges, profiles, images } = targetCounts(step);
  // Parts of bodies or sketches, and images, get a note of their own at the top. Whole bodies,
  // sketches and datums go into the closing sentence with the axis, which starts with "About" if
  // there are none.
  const [parts, wholes] = [countsText([faces, edges, profiles, images]), countsText([bodies, sketches, datums])];
  return [
    ...(parts === "" ? [] : [{ note: parts }]),
    { label: "Angle", unit: "°", value: step.angle, patch: (angle) => ({ angle }) },
    copyRow(step, "Rotate"),
    { note: `${wholes === "" ? "About" : `${wholes} about`} the ${axisWords(step.axis)}` },
  ];
}
