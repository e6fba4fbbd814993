import type { Equation } from "../problem/equations.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";

import { arrange, type Arrangement } from "./arrangement.ts";
import type { Planegcs } from "./load-planegcs.ts";
import { redundantItems, unknownsOf } from "./redundant-items.ts";
import { solveGroup } from "./solve-group.ts";

export interface ProblemAnswer {
  readonly solved: boolean;
  /** Degrees of freedom left. */
  readonly freedom: number;
  /** Ids of constraints, dimensions and entities, in the order of the problem. */
  readonly conflicting: readonly string[];
  readonly redundant: readonly string[];
}

/** Solves all items at once; the geometry's unknowns take the solved values, or stay where there is no solution. */
export function solveProblem(library: Planegcs, problem: SolverProblem): ProblemAnswer {
  const arrangement = arrange(problem);
  const { equals, groups, contradictory } = arrangement;
  const answers = groups.map((group) => solveGroup(library, group, equals));
  const conflicts = answers.flatMap((answer) => answer.conflicting);
  const conflicting = conflictingIds(problem, arrangement, conflicts);
  const solved = contradictory.size === 0 && answers.every((answer) => answer.solved);
  if (solved) {
    placeRest(arrangement);
    problem.geometry.unknowns.take(equals.valueOf);
  }

  const repeated = groups.flatMap(({ parts }, index) => (answers[index]?.repeats ? parts : []));
  const suspects = new Set([
    ...arrangement.implied.flatMap(unknownsOf),
    ...repeated.flatMap(({ unknowns }) => unknowns),
  ]);
  const redundant = suspects.size > 0 ? redundantItems(problem, suspects) : [];
  return {
    solved,
    // Contradictions take more than there is.
    freedom: Math.max(
      0,
      answers.reduce((sum, answer) => sum + answer.freedom, arrangement.free),
    ),
    conflicting,
    redundant: redundant.map(({ ownerId }) => ownerId).filter((id) => !conflicting.includes(id)),
  };
}

/** Computes what follows from the solved unknowns. */
export function placeRest({ equals, toPlace }: Arrangement): void {
  for (const { placement } of toPlace) {
    const values = placement?.place(equals.valueOf) ?? [];
    placement?.unknowns.forEach((unknown, index) => equals.renewValue(unknown, values[index] ?? Number.NaN));
  }
}

/** The library names only equations; what made their unknowns equal has as much to do with the conflict. */
function conflictingIds(
  { items }: SolverProblem,
  { equals, contradictory }: Arrangement,
  equations: readonly Equation[],
): readonly string[] {
  if (equations.length === 0 && contradictory.size === 0) return [];
  const ids = new Set(equals.ownersBetween(equations.flatMap(({ unknowns }) => unknowns)));
  for (const [ownerId, unknowns] of contradictory) {
    ids.add(ownerId);
    for (const id of equals.ownersBetween(unknowns)) ids.add(id);
  }
  return items
    .filter((item) => ids.has(item.ownerId) || item.asks.equations?.some((equation) => equations.includes(equation)))
    .map(({ ownerId }) => ownerId);
}
