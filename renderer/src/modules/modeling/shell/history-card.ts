/*
 * Builds the rows of a shell step's history card from the stored step, filling in defaults for
 * absent fields. Each editable row carries a field name or a patch, and a patch returns only the
 * fields to change.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { nonEmpty } from "#foundation/basics/values/with-fields.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

export function shellRows(step: ShellFeature): readonly StepRow[] {
  const { thickness, direction = "inside", clearance = 0, faces, faceThickness: walls = [] } = step;
  const gap: NumberRow = {
    label: "Clearance",
    unit: "mm",
    value: clearance,
    // Zero or less is stored as undefined, which the default above reads back as 0.
    patch: (value) => ({ clearance: value > 0 ? value : undefined }),
  };
  return [
    { label: "Thickness", unit: "mm", value: thickness, field: "thickness" },
    stepChoice(step, {
      label: "Direction",
      purpose: "direction",
      labels: { inside: "Inside", outside: "Outside" },
      value: direction,
      // Going back to inside drops the clearance too, because its row shows only for outside and a
      // kept value would be out of sight.
      choose: (value) => (value === "outside" ? { direction: value } : { direction: undefined, clearance: undefined }),
    }),
    ...(direction === "outside" ? [gap] : []),
    { note: countText(faces.length, "open face") },
    ...walls.map((wall, index): NumberRow => ({
      label: `Wall ${index + 1}`,
      unit: "mm",
      value: wall.thickness,
      // The list is copied by with, so the step's own array stays as it was.
      patch: (value) => ({ faceThickness: walls.with(index, { ...wall, thickness: value }) }),
      remove: {
        label: `Remove wall ${index + 1} thickness`,
        // Labels follow the index, so removing wall 1 of three turns the former wall 2 into wall
        // 1.
        patch: () => ({ faceThickness: nonEmpty(walls.toSpliced(index, 1)) }),
      },
    })),
  ];
}
