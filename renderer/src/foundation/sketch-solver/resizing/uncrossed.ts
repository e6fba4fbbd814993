import { cross2, dot2, normalize2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { commonEnd } from "../problem/common-end.ts";
import { angleBetween, type ValueOf } from "../problem/equations.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import type { SolverLine } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

/**
 * A line that joins two arcs smoothly, such as the side of a slot, could meet another length by crossing over to the
 * other side of one of them. The problem in which those that did so now stay on their side; the same one if none did.
 */
export function uncrossed(problem: SolverProblem, { constraints }: Sketch, before: ValueOf): SolverProblem {
  const { geometry } = problem;
  const { unknowns, entities } = geometry;
  const firstRadii = new Map<string, SolverLine>();
  const kept = new Map<string, SolverItem>();
  for (const { id, kind, refs } of constraints) {
    if (kind !== "tangent") continue;
    const curves = refs.flatMap((ref) => entities.get(ref) ?? []);
    const line = curves.find((curve) => curve.kind === "line");
    const arc = curves.find((curve) => curve.kind === "arc");
    const radius = line && arc && geometry.lineBetween(commonEnd(line, arc), arc.center);
    if (!radius) continue;
    const first = firstRadii.get(line.id);
    if (!first) {
      firstRadii.set(line.id, radius);
      continue;
    }
    const [wayBefore, otherBefore] = [directionOf(first, before), directionOf(radius, before)];
    const wasSmooth = Math.abs(cross2(wayBefore, otherBefore)) < SAME_VALUE;
    const side = dot2(wayBefore, otherBefore);
    const isCrossed = side * dot2(directionOf(first, unknowns.valueOf), directionOf(radius, unknowns.valueOf)) < 0;
    if (!wasSmooth || !isCrossed) continue;
    const turn = unknowns.addConstant(side < 0 ? Math.PI : 0);
    kept.set(id, { ownerId: id, asks: { equations: [angleBetween(first, radius, turn)] } });
  }
  if (kept.size === 0) return problem;
  return { ...problem, items: problem.items.map((item) => kept.get(item.ownerId) ?? item) };
}

const directionOf = ({ a, b }: SolverLine, valueOf: ValueOf): Vec2 =>
  normalize2([valueOf(b.x) - valueOf(a.x), valueOf(b.y) - valueOf(a.y)]);
