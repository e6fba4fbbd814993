import { cross2, dot2, normalize2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { commonEnd } from "./problem/common-end.ts";
import { angleBetween, type ValueOf } from "./problem/equations.ts";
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
 * The side of a slot could meet another length by crossing over to the other side of one of its arcs. The problem in which
 * those that did so now stay on their side; the same one if none did.
 */
export function uncrossed(problem: SolverProblem, sketch: Sketch, before: ValueOf): SolverProblem {
  const { unknowns } = problem.geometry;
  const kept = new Map<string, SolverItem>();
  for (const { constraintId: id, first, second } of radiiAtSides(problem.geometry, sketch)) {
    const [wayBefore, otherBefore] = [directionOf(first, before), directionOf(second, before)];
    const wasSmooth = Math.abs(cross2(wayBefore, otherBefore)) < SAME_VALUE;
    const side = dot2(wayBefore, otherBefore);
    const isCrossed = side * dot2(directionOf(first, unknowns.valueOf), directionOf(second, unknowns.valueOf)) < 0;
    if (!wasSmooth || !isCrossed) continue;
    const turn = unknowns.addConstant(side < 0 ? Math.PI : 0);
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

const directionOf = ({ a, b }: SolverLine, valueOf: ValueOf): Vec2 =>
  normalize2([valueOf(b.x) - valueOf(a.x), valueOf(b.y) - valueOf(a.y)]);
