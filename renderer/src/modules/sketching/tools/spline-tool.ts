import type { SplineEntity } from "#foundation/model/sketch/sketch.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface SplineTool {
  readonly kind: "spline";
  /** Whether the curve passes through the clicked points or is drawn towards them. */
  readonly mode: SplineEntity["mode"];
  readonly points: readonly PlacedPoint[];
}

export const splineTool: SketchToolKind<SplineTool> = {
  start: () => ({ kind: "spline", mode: "fit", points: [] }),
  hasPendingInput: ({ points }) => points.length > 0,
};
