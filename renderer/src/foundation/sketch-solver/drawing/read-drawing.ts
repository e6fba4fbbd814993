import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";

import { discsOf } from "./discs.ts";
import type { Drawing } from "./drawing.ts";
import { outlinesOf } from "./outlines.ts";
import { withSectionAxes } from "./section-axes.ts";
import { strokesOf } from "./strokes.ts";

/** `isUnmet` tells the constraints and dimensions that don't hold yet. */
export function drawingOf(asked: Sketch, geometry: SolverGeometry, isUnmet: (id: string) => boolean): Drawing {
  const strokes = strokesOf(asked, geometry, isUnmet);
  const outlines = outlinesOf(strokes);
  const lines = withSectionAxes(strokes, outlines);
  return { ...strokes, lines, outlines, discs: discsOf(strokes) };
}
