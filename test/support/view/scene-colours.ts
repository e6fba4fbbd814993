/** Colours of a 3D view that are easy to tell apart. */
import type { SceneColours } from "#view/scene/scene-inputs.ts";

export const testColours: SceneColours = {
  light: false,
  background: [0, 0, 0],
  gridMinor: [0.1, 0, 0],
  gridMajor: [0.2, 0, 0],
  axisX: [1, 0, 0],
  axisY: [0, 1, 0],
  axisZ: [0, 0, 1],
  bodyEdge: [0.3, 0, 0],
  selection: [1, 0.5, 0],
  support: [0.4, 0, 0],
  hover: [1, 1, 1],
  activePreview: [1, 1, 0],
  sketchOutline: [0, 0.5, 1],
  error: [1, 0, 1],
  wire: [0.5, 0, 0],
};
