import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { keepDirection } from "../problem/keep-direction.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";

/**
 * A solved problem in which lines with a distance to a level, upright or locked one stay parallel to it. Only one end is
 * held to the distance: a drag that turned the line would send the other one's shape far away.
 */
export function holdingParallels(problem: SolverProblem, { constraints, dimensions }: Sketch): SolverProblem {
  const { geometry } = problem;
  const straight = new Set(
    constraints.flatMap(({ kind, refs }) => (["horizontal", "vertical", "fixed"].includes(kind) ? refs : [])),
  );
  const held = dimensions.flatMap(({ kind, refs, driven }) => {
    const turning = refs.filter((id) => !straight.has(id));
    return kind === "distance" && !driven && refs.length === 2 && turning.length === 1 ? turning : [];
  });
  const lines = [...new Set(held)].flatMap((id) => geometry.line(id) ?? []);
  if (lines.length === 0) return problem;
  const equations = lines.map((line) => keepDirection(geometry, line));
  return { ...problem, items: [...problem.items, { ownerId: "", asks: { equations } }] };
}
