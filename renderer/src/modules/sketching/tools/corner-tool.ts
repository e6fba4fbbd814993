import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import type { CornerMode } from "#foundation/sketch-edit/corner/round-corner.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface CornerTool {
  readonly kind: "corner";
  readonly mode: CornerMode;
  readonly pointId: string | null;
}

export const cornerTool: SketchToolKind<CornerTool> = {
  start: () => ({ kind: "corner", mode: "fillet", pointId: null }),
  hasPendingInput: ({ pointId }) => pointId !== null,
};

/** The size that the pointer gives the corner at a point; 0 when that is gone. */
export function pointDistance(sketch: Sketch, pointId: string, position: Vec2): number {
  const point = pointOf(sketchIndex(sketch).entities, pointId);
  return point ? dist2(point, position) : 0;
}
