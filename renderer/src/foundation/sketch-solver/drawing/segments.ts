import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverLine } from "../problem/unknowns.ts";

import type { Drawing } from "./drawing.ts";
import type { Shape } from "./shape.ts";

/** A line, or the way from one point of a spline to the next. */
export interface Segment extends SolverLine {
  readonly id: string;
  readonly shape: Shape;
  /** Where it begins, its direction and length: it is compared with all others. */
  readonly x: number;
  readonly y: number;
  readonly wayX: number;
  readonly wayY: number;
  readonly length: number;
}

export const segmentsOf = ({ geometry, at, shapeOf }: Drawing, curves: readonly SketchEntity[]): readonly Segment[] =>
  curves.flatMap((entity) => {
    const ids = entity.kind === "line" || entity.kind === "spline" ? entityPointIds(entity) : [];
    return ids.slice(1).flatMap((id, i): readonly Segment[] => {
      const line = geometry.lineBetween(ids[i], id);
      if (!line) return [];
      const { a, b } = line;
      const [x, y] = [at(a.x), at(a.y)];
      const [wayX, wayY] = [at(b.x) - x, at(b.y) - y];
      const length = Math.hypot(wayX, wayY);
      return [{ id: entity.id, shape: shapeOf(id), a, b, x, y, wayX: wayX / length, wayY: wayY / length, length }];
    });
  });
