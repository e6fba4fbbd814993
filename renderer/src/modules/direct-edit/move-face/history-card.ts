/*
 * Turns a stored face move into editable rows: the vector's components, the turn angle when there
 * is a rotation, and a closing note.
 */
import type { FaceRotation, MoveFaceFeature } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import { componentRows } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

export const moveFaceRows = ({ vector, rotation }: MoveFaceFeature): readonly StepRow[] => [
  ...componentRows("Move ", "mm", vector, (changed) => ({ vector: changed })),
  ...(rotation ? [turnRow(rotation)] : []),
  { note: "Along the normal: offset; sideways: the neighbours tilt" },
];

const turnRow = (rotation: FaceRotation): StepRow => ({
  label: "Turn",
  unit: "°",
  value: rotation.angle,
  // An angle of exactly 0 drops the whole rotation, and moveFaceRows then lists no Turn row.
  patch: (angle) => ({ rotation: angle === 0 ? undefined : { ...rotation, angle } }),
});
