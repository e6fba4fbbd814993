import type { LineEntity, Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

/**
 * Drawn lines that bevel the corner between a level and an upright side, both of them longer: who makes a plate wider
 * doesn't mean its corners.
 */
export function steadyBevels(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly SolverLine[] {
  const { curvesAt } = sketchIndex(sketch);
  const points = new Set(shapes.flatMap((shape) => shape.points));
  const extentOf = ({ a, b }: SolverLine) => ({
    x: Math.abs(start(a.x) - start(b.x)),
    y: Math.abs(start(a.y) - start(b.y)),
  });
  /** The side that goes on from an end, where nothing else does. */
  const sideAt = (end: string, line: LineEntity) => {
    const [side, ...others] = curvesAt(end).filter((curve) => curve !== line);
    const next = others.length === 0 && side?.kind === "line" ? geometry.line(side.id) : undefined;
    return next && extentOf(next);
  };
  return sketch.entities.flatMap((entity) => {
    const line = entity.kind === "line" && !entity.construction ? geometry.line(entity.id) : undefined;
    if (entity.kind !== "line" || !line || !points.has(line.a)) return [];
    const { x, y } = extentOf(line);
    if (x < SAME_VALUE || y < SAME_VALUE) return [];
    const sides = [sideAt(entity.a, entity), sideAt(entity.b, entity)];
    const isBevel =
      sides.some((side) => side && side.y < SAME_VALUE && side.x > x) &&
      sides.some((side) => side && side.x < SAME_VALUE && side.y > y);
    return isBevel ? [line] : [];
  });
}
