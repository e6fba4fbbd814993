/*
 * Builds the rows of a translation's history card from its stored points. What shows is the shift,
 * `to` minus `from`, and an edited shift is added back to `from`, so the start point stays and
 * only the end point changes.
 */
import { vecAdd, vecSub } from "#foundation/basics/math/vec3.ts";
import { countsText } from "#foundation/basics/text/count-text.ts";
import type { TranslateFeature } from "#foundation/model/feature-kinds/modeling/translate.ts";
import { componentRows, copyRow } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

export function translateRows(step: TranslateFeature): readonly StepRow[] {
  const { bodyIds, sketchIds = [], from, to } = step;
  const moved = countsText(
    [
      [bodyIds.length, "body", "bodies"],
      [sketchIds.length, "sketch", "sketches"],
    ],
    " and ",
  );
  return [
    ...componentRows("Move ", "mm", vecSub(to, from), (move) => ({ to: vecAdd(from, move) })),
    copyRow(step, "Move"),
    { note: `${moved}, point to point` },
  ];
}
