import type { Equation } from "../problem/equations.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";

import { arrange, type Arrangement } from "./arrangement.ts";
import { MovableGroup } from "./movable-group.ts";

/** Beyond this many the holders of a conflict are not tried one by one. */
const MOST_TRIALS = 24;

/**
 * The items with a part in the conflict of these equations: their own, and those that made their unknowns equal. What
 * only holds the unknowns in their place has one only where they could escape by moving.
 */
export function conflictingItems(
  problem: SolverProblem,
  { equals, contradictory }: Arrangement,
  equations: readonly Equation[],
): readonly SolverItem[] {
  if (equations.length === 0 && contradictory.size === 0) return [];
  const { unknowns } = problem.geometry;
  const named = equations.flatMap((equation) => equation.unknowns);
  const ids = new Set(equals.ownersBetween(named, (unknown) => !unknowns.isCoordinate(unknown)));
  for (const [ownerId, constants] of contradictory) {
    ids.add(ownerId);
    for (const id of equals.ownersBetween(constants)) ids.add(id);
  }
  const unmet = new Set(equations);
  const isCertain = ({ ownerId, asks }: SolverItem): boolean =>
    ids.has(ownerId) || (asks.equations ?? []).some((equation) => unmet.has(equation));
  const withHolders = equals.ownersBetween(named);
  let blamed = problem.items.filter((item) => isCertain(item) || withHolders.has(item.ownerId));

  const holders = blamed.filter((item) => !isCertain(item));
  const trials = [holders, ...(holders.length <= MOST_TRIALS ? holders.map((holder) => [holder]) : [])];
  for (const dropped of trials) {
    const rest = blamed.filter((item) => !dropped.includes(item));
    if (rest.length < blamed.length && isContradictory({ ...problem, items: rest })) blamed = rest;
  }
  return blamed;
}

function isContradictory(problem: SolverProblem): boolean {
  const { equals, groups, contradictory } = arrange(problem);
  return contradictory.size > 0 || groups.some((group) => new MovableGroup(group, equals).contradictions().length > 0);
}
