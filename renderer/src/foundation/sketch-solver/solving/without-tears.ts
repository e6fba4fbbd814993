import { difference } from "../problem/equations.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";

import { SAME_VALUE } from "./equal-unknowns.ts";

/**
 * The problem with equations in place of equal coordinates that are still apart; the very same where there are none.
 * Made one at once, they would tear a point from its shape, and the nearest solution from there may be a mirror image.
 */
export function withoutTears(problem: SolverProblem): SolverProblem {
  const { unknowns } = problem.geometry;
  const isApart = ([a, b]: readonly [Unknown, Unknown]): boolean =>
    (unknowns.isCoordinate(a) || unknowns.isCoordinate(b)) &&
    Math.abs(unknowns.valueOf(a) - unknowns.valueOf(b)) >= SAME_VALUE;
  if (!problem.items.some(({ asks }) => asks.equal?.some(isApart))) return problem;

  const loosened = (item: SolverItem): SolverItem => {
    const { equal = [], equations = [] } = item.asks;
    const gaps = equal.filter(isApart).map(([a, b]) => difference(a, b, 0));
    return { ...item, asks: { equal: equal.filter((pair) => !isApart(pair)), equations: [...equations, ...gaps] } };
  };
  return { ...problem, items: problem.items.map(loosened) };
}
