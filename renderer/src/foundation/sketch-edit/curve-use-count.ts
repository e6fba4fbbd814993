import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { sketchIndex } from "./sketch-index.ts";

/** How many lines, arcs and circles are built on a point; a chain of lines ends on one that is used already. */
export const curveUseCount = (sketch: Sketch, pointId: string): number =>
  sketchIndex(sketch)
    .curvesAt(pointId)
    .filter(({ kind }) => kind === "line" || kind === "arc" || kind === "circle").length;
