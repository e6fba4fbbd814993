import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";

import { discsOf, type Discs } from "./discs.ts";
import { outlinesOf, type Outline } from "./outlines.ts";
import { withSectionAxes } from "./section-axes.ts";
import { strokesOf, type Strokes } from "./strokes.ts";

/** A sketch before it changes: its lines, arcs and points, and what they make up. */
export interface Drawing extends Strokes {
  readonly outlines: readonly Outline[];
  readonly discs: Discs;
}

/** `isUnmet` tells the constraints and dimensions that don't hold yet. */
export function drawingOf(asked: Sketch, geometry: SolverGeometry, isUnmet: (id: string) => boolean): Drawing {
  const strokes = strokesOf(asked, geometry, isUnmet);
  const outlines = outlinesOf(strokes);
  const lines = withSectionAxes(strokes, outlines);
  return { ...strokes, lines, outlines, discs: discsOf(strokes) };
}
