/*
 * Shows a stored offset as one editable length and a note on what it measures; a step without a
 * mode counts as a plain offset.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { OffsetFaceFeature } from "#foundation/model/feature-kinds/direct-edit/offset-face.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { OFFSET_MODE_LABELS } from "./draft.ts";

export function offsetFaceRows({ mode = "offset", distance, faces }: OffsetFaceFeature): readonly StepRow[] {
  const notes = {
    offset: countText(faces.length, "face"),
    radius: "radius of the face",
    diameter: "diameter of the face",
    total: "to the opposite face",
  };
  const label = mode === "offset" ? "Distance" : OFFSET_MODE_LABELS[mode];
  // The patch names distance alone, so the new number is read in the step's present mode.
  return [{ label, unit: "mm", value: distance, patch: (value) => ({ distance: value }) }, { note: notes[mode] }];
}
