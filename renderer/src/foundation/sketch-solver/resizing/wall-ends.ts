import { cross2, dot2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

const RECTANGLE_CORNERS = 4;

/**
 * The ends of walls that are equally thick, by outline: a U, a T or an E is to grow between them. Gaps that are narrower
 * than the walls are slots in a plate instead, which stay where they are.
 */
export function wallEnds(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly (readonly SolverLine[])[] {
  const at = ({ x, y }: SolverPoint): Vec2 => [start(x), start(y)];
  const lineAt = new Map(
    sketch.entities.flatMap((entity) => {
      const line = entity.kind === "line" && !entity.construction ? geometry.line(entity.id) : undefined;
      return line ? [[line.a, entity.id] as const] : [];
    }),
  );
  return shapes.flatMap(({ points }) => {
    const some = points.find((point) => lineAt.has(point));
    if (!some || points.length <= RECTANGLE_CORNERS) return [];
    const outline = sketchCurveChain(sketch, lineAt.get(some) ?? "").flatMap(({ id, reversed }) => {
      const line = geometry.line(id);
      return line ? [{ line, way: sub2(at(reversed ? line.a : line.b), at(reversed ? line.b : line.a)) }] : [];
    });
    const turns = outline.flatMap(({ line, way }, i) => {
      const [before, after] = [outline.at(i - 1)?.way ?? way, outline[(i + 1) % outline.length]?.way ?? way];
      const isBetween = Math.abs(dot2(before, way)) < SAME_VALUE && Math.abs(dot2(after, way)) < SAME_VALUE;
      return isBetween && dot2(before, after) < 0 ? [{ line, width: length2(way), side: cross2(before, way) }] : [];
    });
    const inside = Math.sign(outline.reduce((sum, { line: { a }, way }) => sum + cross2(at(a), way), 0));
    const gap = Math.min(...turns.flatMap(({ width, side }) => (side * inside < 0 ? [width] : [])));
    const walls = turns.filter(({ width, side }) => side * inside > 0 && width < gap);
    const equal = [...groupBy(walls, ({ width }) => Math.round(width / SAME_VALUE))].filter(
      ([, { length }]) => length > 1,
    );
    const [thinnest] = equal.toSorted(([a], [b]) => a - b);
    return thinnest ? [thinnest[1].map(({ line }) => line)] : [];
  });
}
