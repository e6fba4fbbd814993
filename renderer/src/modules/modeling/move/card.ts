/*
 * Gives a move step three editable rows in millimetres, each with a patch that names only its own
 * component and so leaves the other two alone.
 */
import type { MoveFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

export const moveRows = (step: MoveFeature): readonly StepRow[] => [
  { label: "dX", unit: "mm", value: step.dx, patch: (dx) => ({ dx }) },
  { label: "dY", unit: "mm", value: step.dy, patch: (dy) => ({ dy }) },
  { label: "dZ", unit: "mm", value: step.dz, patch: (dz) => ({ dz }) },
];
