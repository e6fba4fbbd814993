import { cross2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { commonEnd } from "./problem/common-end.ts";
import { angleBetween } from "./problem/equations.ts";
import type { SolverGeometry } from "./problem/solver-geometry.ts";
import type { SolverItem, SolverProblem } from "./problem/solver-problem.ts";
import type { SolverLine } from "./problem/unknowns.ts";
import { SAME_VALUE } from "./solving/equal-unknowns.ts";

/** The radii at both ends of a line that joins two arcs smoothly. */
interface Radii {
  readonly constraintId: string;
  readonly first: SolverLine;
  readonly second: SolverLine;
}

/**
 * The problem in which the sides of slots stay on their side of both arcs: a tangent alone would let them meet another
 * length by crossing over from one to the other.
 */
export function uncrossed(problem: SolverProblem, sketch: Sketch): SolverProblem {
  const { geometry } = problem;
  const directionOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const kept = new Map<string, SolverItem>();
  for (const { constraintId: id, first, second } of radiiAtSides(geometry, sketch)) {
    const [way, other] = [directionOf(first), directionOf(second)];
    if (Math.abs(cross2(way, other)) > SAME_VALUE) continue;
    const turn = geometry.unknowns.addConstant(dot2(way, other) < 0 ? Math.PI : 0);
    kept.set(id, { ownerId: id, asks: { equations: [angleBetween(first, second, turn)] } });
  }
  if (kept.size === 0) return problem;
  return { ...problem, items: problem.items.map((item) => kept.get(item.ownerId) ?? item) };
}

function radiiAtSides(geometry: SolverGeometry, { constraints }: Sketch): readonly Radii[] {
  const firstOfLine = new Map<string, SolverLine>();
  return constraints.flatMap(({ id: constraintId, kind, refs }) => {
    const curves = kind === "tangent" ? refs.flatMap((ref) => geometry.entities.get(ref) ?? []) : [];
    const line = curves.find((curve) => curve.kind === "line");
    const arc = curves.find((curve) => curve.kind === "arc");
    const second = line && arc && geometry.lineBetween(commonEnd(line, arc), arc.center);
    if (!second) return [];
    const first = firstOfLine.get(line.id);
    if (first) return [{ constraintId, first, second }];
    firstOfLine.set(line.id, second);
    return [];
  });
}
