import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine } from "../problem/unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

/**
 * From the ends of splines to their handles, and from end to end: a side that bulges is to stay as long and as upright
 * as a straight one would.
 */
export function splineWays(
  { entities }: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
): readonly SolverLine[] {
  const points = new Set(shapes.flatMap((shape) => shape.points));
  return entities
    .flatMap((entity) => {
      if (entity.kind !== "spline") return [];
      const [from, to, handles] = [entity.points[0], entity.points.at(-1), entity.handles ?? []];
      const ways = [[from, handles[0]] as const, [to, handles[1]] as const, [from, to] as const];
      return ways.flatMap(([a, b]) => geometry.lineBetween(a, b ?? undefined) ?? []);
    })
    .filter(({ a, b }) => a !== b && points.has(a));
}
