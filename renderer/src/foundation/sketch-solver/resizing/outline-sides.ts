import { cross2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

/** A straight one, as the outline runs. */
export interface OutlineSide {
  readonly line: SolverLine;
  readonly from: SolverPoint;
  readonly to: SolverPoint;
  readonly way: Vec2;
}

export interface Outline {
  readonly sides: readonly OutlineSide[];
  /** 1 when it runs counter-clockwise, -1 when clockwise. */
  readonly inside: number;
}

const RECTANGLE_SIDES = 4;

/** The outlines with more straight sides than a rectangle, whose corners may be rounded. */
export function outlineSides(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly Outline[] {
  const at = ({ x, y }: SolverPoint): Vec2 => [start(x), start(y)];
  const lineAt = new Map(
    sketch.entities.flatMap((entity) => {
      const line = entity.kind === "line" && !entity.construction ? geometry.line(entity.id) : undefined;
      return line ? [[line.a, entity.id] as const] : [];
    }),
  );
  return shapes.flatMap(({ points }) => {
    const some = points.find((point) => lineAt.has(point));
    if (!some || points.length <= RECTANGLE_SIDES) return [];
    const sides = sketchCurveChain(sketch, lineAt.get(some) ?? "").flatMap(({ id, reversed }) => {
      const line = geometry.line(id);
      if (!line) return [];
      const [from, to] = reversed ? [line.b, line.a] : [line.a, line.b];
      return [{ line, from, to, way: sub2(at(to), at(from)) }];
    });
    if (sides.length <= RECTANGLE_SIDES) return [];
    return [{ sides, inside: Math.sign(sides.reduce((sum, { from, way }) => sum + cross2(at(from), way), 0)) }];
  });
}
