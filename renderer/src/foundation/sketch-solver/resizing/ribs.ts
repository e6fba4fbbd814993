import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPoint, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

/**
 * The lines that end on two sides, one of them slanting or round, as in a gusset: held in place they would hold that side,
 * and the outline would get another height along with its width.
 */
export function ribsOf(
  { constraints }: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly WholeShape[] {
  const ends = new Set<SolverPoint>();
  const skewEnds = new Set<SolverPoint>();
  for (const { kind, refs } of constraints) {
    const [point, curve = ""] = refs;
    const end = kind === "pointOnObject" ? geometry.point(point) : undefined;
    const side = geometry.line(curve);
    if (!end || (!side && geometry.entities.get(curve)?.kind !== "arc")) continue;
    ends.add(end);
    const isSkew = (["x", "y"] as const).every(
      (axis) => !side || Math.abs(start(side.a[axis]) - start(side.b[axis])) > SAME_VALUE,
    );
    if (isSkew) skewEnds.add(end);
  }
  return shapes.filter(
    ({ points }) =>
      points.length === 2 && points.every((end) => ends.has(end)) && points.some((end) => skewEnds.has(end)),
  );
}
