/*
 * Axis mode that takes the axis of a clicked cylindrical face.
 */
import { pickCylinderFace } from "../pick-cylinder-face.ts";

import type { AxisMode } from "./draft.ts";

export const cylinderAxis: AxisMode = {
  label: "Cylinder axis",
  prompt: ({ face }) =>
    face
      ? "The cylinder axis. Click another cylindrical face to change it."
      : "Click a cylindrical face (a hole or a shaft).",
  accept(pick, _draft, evaluation) {
    const face = pickCylinderFace(pick, evaluation);
    // A pick without such a face passes on its empty result; otherwise the new face takes the
    // place of the former.
    return face && { face };
  },
  definition: ({ face }) => face && { kind: "cylinder", face },
};
