/*
 * Lists the rows of an emboss step in the history; each number row turns an edited value into a
 * patch of the feature.
 */
import type { EmbossFeature } from "#foundation/model/feature-kinds/modeling/emboss.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

import { embossLabels } from "./words.ts";

export function embossRows({ face, depth, rotation = 0, shift = 0 }: EmbossFeature): readonly StepRow[] {
  const { surface } = face.signature;
  const labels = embossLabels(depth, face);
  const shiftRow: NumberRow = {
    label: labels.shift,
    unit: "mm",
    value: shift,
    // 0 becomes undefined, as in a step that never had a shift. Rotation does the same, but depth
    // is kept as entered.
    patch: (value) => ({ shift: value || undefined }),
  };
  return [
    { label: labels.depth, unit: "mm", value: depth, patch: (value) => ({ depth: value }) },
    { label: labels.rotation, unit: "°", value: rotation, patch: (value) => ({ rotation: value || undefined }) },
    ...(surface === "plane" ? [] : [shiftRow]),
    { note: surface === "cylinder" || surface === "cone" ? `Wrapped around a ${surface}` : "On a planar face" },
  ];
}
