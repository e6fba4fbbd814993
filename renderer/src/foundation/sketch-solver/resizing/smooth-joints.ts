import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { CurveEntity, Sketch } from "#foundation/model/sketch/sketch.ts";

import { pointOnLine, type Equation } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import { tangentConstraintPrimitives } from "../problem/tangent-primitives.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

/**
 * Keeps arcs smooth where they go over into a line or another arc without a constraint that says so: a line that is
 * drawn on from a tangent arc has none. Where they meet a line at a right angle, as a round bite at a plate's corner does,
 * they go on doing so.
 */
export function smoothJoints(
  { entities, constraints }: Sketch,
  geometry: SolverGeometry,
  start: (unknown: Unknown) => number,
): readonly SolverPrimitives[] {
  const curvesAt = new Map<string, CurveEntity[]>();
  for (const entity of entities) {
    if (entity.kind !== "line" && entity.kind !== "arc") continue;
    for (const end of entityEndpoints(entity) ?? []) addToList(curvesAt, end, entity);
  }
  const tangent = new Set(
    constraints.flatMap(({ kind, refs }) => (kind === "tangent" ? refs.toSorted().join(" ") : [])),
  );
  return [...curvesAt.values()].flatMap(([first, second, ...others]) => {
    if (!first || !second || others.length > 0 || (first.kind === "line" && second.kind === "line")) return [];
    const refs = [first.id, second.id].toSorted();
    if (tangent.has(refs.join(" "))) return [];
    const asks = [
      tangentConstraintPrimitives(geometry, { id: "", kind: "tangent", refs })?.equations,
      squareJoint(geometry, first, second),
    ];
    const met = asks.find((equations) =>
      equations?.every((equation) => equation.errors(start).every((error) => Math.abs(error) < SAME_VALUE)),
    );
    return met ? [{ equations: met }] : [];
  });
}

/** The line runs through the arc's centre. */
function squareJoint(geometry: SolverGeometry, ...curves: readonly CurveEntity[]): readonly Equation[] | undefined {
  const [line] = curves.flatMap(({ id }) => geometry.line(id) ?? []);
  const [center] = curves.flatMap((curve) => (curve.kind === "arc" ? (geometry.point(curve.center) ?? []) : []));
  return line && center && [pointOnLine(center, line)];
}
