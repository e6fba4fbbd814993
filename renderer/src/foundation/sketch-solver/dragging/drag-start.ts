import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { drawingOf } from "../drawing/read-drawing.ts";
import { drawnShapes } from "../problem/drawn-shapes.ts";
import type { PointGroups } from "../problem/point-groups.ts";
import { buildSolverPrimitives } from "../problem/solver-problem.ts";
import { bandsOf, type Band } from "../relations/walls.ts";

import { outlinesOf, outlinesWith, type DrawnBox } from "./outlines.ts";

/** A solved sketch from which points are dragged, with what every step of the drag asks of it. */
export interface DragStart {
  readonly sketch: Sketch;
  readonly pointIds: readonly string[];
  /** Of the driving dimensions, by id. */
  readonly values: ReadonlyMap<string, number>;
  readonly shapes: PointGroups;
  readonly outlines: readonly DrawnBox[];
  /** Those of the dragged points. */
  readonly pulled: readonly DrawnBox[];
  /** Only some drags need them, and they take long. */
  readonly walls: () => Walls;
}

interface Walls {
  readonly drawing: Drawing;
  readonly bands: readonly Band[];
}

export function dragStart(sketch: Sketch, pointIds: readonly string[], values: ReadonlyMap<string, number>): DragStart {
  const shapes = drawnShapes(sketch);
  const outlines = outlinesOf(sketch, shapes);
  const pulled = outlinesWith(pointIds, outlines);
  let walls: Walls | undefined;
  const findWalls = (): Walls => {
    const drawing = drawingOf(sketch, buildSolverPrimitives(sketch, values).geometry, () => false);
    return { drawing, bands: bandsOf(drawing) };
  };
  return { sketch, pointIds, values, shapes, outlines, pulled, walls: () => (walls ??= findWalls()) };
}
