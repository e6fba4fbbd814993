/*
 * Turns move and transform steps into rows for their History cards. A transform reuses the
 * distance rows of a move and adds rotation, pivot and copy rows to them.
 */
import type { MoveFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import type { TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import { componentRows, copyRow } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

export const moveRows = (step: MoveFeature | TransformFeature): readonly StepRow[] =>
  componentRows("d", "mm", [step.dx, step.dy, step.dz], ([dx, dy, dz]) => ({ dx, dy, dz }));

/**
 * `bodyIds` holds the bodies besides `bodyId`, hence the + 1: two ids there read "3 bodies", and
 * an empty or missing list gives no note.
 */
export const transformRows = (step: TransformFeature): readonly StepRow[] => [
  ...(step.bodyIds?.length ? [{ note: `${step.bodyIds.length + 1} bodies` }] : []),
  ...moveRows(step),
  ...componentRows("Rotate ", "°", [step.rx, step.ry, step.rz], ([rx, ry, rz]) => ({ rx, ry, rz })),
  ...componentRows("Pivot ", "mm", step.pivot, (pivot) => ({ pivot })),
  copyRow(step, "Move"),
];
