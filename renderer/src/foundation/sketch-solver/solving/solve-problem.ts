import type { SolverProblem } from "../problem/solver-problem.ts";

import { arrange, type Arrangement } from "./arrangement.ts";
import { conflictingItems } from "./conflicting-items.ts";
import { redundantItems, unknownsOf } from "./redundant-items.ts";
import { solveGroup, type LastResort } from "./solve-group.ts";
import { withoutTears } from "./without-tears.ts";

export interface ProblemAnswer {
  readonly solved: boolean;
  /** Degrees of freedom left. */
  readonly freedom: number;
  /** Ids of constraints, dimensions and entities, in the order of the problem. */
  readonly conflicting: readonly string[];
  readonly redundant: readonly string[];
}

/** Solves all items at once; the geometry's unknowns take the solved values, or stay where there is no solution. */
export function solveProblem(lastResort: LastResort | null, problem: SolverProblem): ProblemAnswer {
  const whole = withoutTears(problem);
  let attempt = solveArranged(lastResort, whole);
  // What is wrong is told best by equal unknowns, which leave the fewest equations.
  if (whole !== problem && !isClear(attempt)) attempt = solveArranged(lastResort, problem);
  const { arrangement, answers, solved, freedom } = attempt;
  const { groups, implied } = arrangement;
  const conflicts = answers.flatMap((answer) => answer.conflicting);
  const conflicting = conflictingItems(problem, arrangement, conflicts).map(({ ownerId }) => ownerId);

  const repeated = groups.flatMap(({ parts }, index) => (answers[index]?.repeats ? parts : []));
  const suspects = new Set([...implied.flatMap(unknownsOf), ...repeated.flatMap(({ unknowns }) => unknowns)]);
  const redundant = suspects.size > 0 ? redundantItems(problem, suspects, implied) : [];
  return {
    solved,
    freedom,
    conflicting,
    redundant: redundant.map(({ ownerId }) => ownerId).filter((id) => !conflicting.includes(id)),
  };
}

export function solveArranged(lastResort: LastResort | null, problem: SolverProblem) {
  const arrangement = arrange(problem);
  const { equals, groups, contradictory } = arrangement;
  const answers = groups.map((group) => solveGroup(lastResort, group, equals));
  const solved = contradictory.size === 0 && answers.every((answer) => answer.solved);
  if (solved) {
    placeRest(arrangement);
    problem.geometry.unknowns.take(equals.valueOf);
  }
  // Contradictions take more than there is.
  const freedom = Math.max(
    0,
    answers.reduce((sum, answer) => sum + answer.freedom, arrangement.free),
  );
  return { arrangement, answers, solved, freedom };
}

const isClear = ({ solved, arrangement, answers }: ReturnType<typeof solveArranged>): boolean =>
  solved && arrangement.implied.length === 0 && !answers.some(({ repeats }) => repeats);

/** Computes what follows from the solved unknowns. */
export function placeRest({ equals, toPlace }: Arrangement): void {
  for (const { placement } of toPlace) {
    const values = placement?.place(equals.valueOf) ?? [];
    placement?.unknowns.forEach((unknown, index) => equals.renewValue(unknown, values[index] ?? Number.NaN));
  }
}
