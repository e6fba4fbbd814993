/*
 * Solves a whole sketch problem by splitting it into groups of equations and giving each group to
 * the library. `arrange` first merges unknowns that must be equal, and `equals` then holds their
 * values for all groups. When each group is solved, free unknowns follow their pulls, dependent
 * geometry is placed, and the values are written into the problem's own geometry. Conflicts and
 * repetitions are traced back to owner ids either way.
 */
import { arrange, type Arrangement } from "./arrangement.ts";
import type { Equation } from "./equations.ts";
import { solveGroup, type Pull } from "./gcs-system.ts";
import type { Planegcs } from "./load-planegcs.ts";
import { redundantItems } from "./redundant-items.ts";
import type { SolverProblem } from "./solver-problem.ts";

export interface ProblemAnswer {
  readonly solved: boolean;
  /** Degrees of freedom left. */
  readonly freedom: number;
  /** Ids of constraints, dimensions and entities, in the order of the problem. */
  readonly conflicting: readonly string[];
  /**
   * Leaves out what is in `conflicting`, and may be filled although `solved` is true.
   */
  readonly redundant: readonly string[];
}

/** Solves all items at once; the geometry's unknowns take the solved values, or stay where there is no solution. */
export function solveProblem(library: Planegcs, problem: SolverProblem, pulls: readonly Pull[]): ProblemAnswer {
  const arrangement = arrange(
    problem,
    problem.items,
    pulls.map(({ unknown }) => unknown),
  );
  const { equals, groups, toPlace, contradictory } = arrangement;
  const answers = groups.map((group) => solveGroup(library, group, equals, pulls));
  const conflicting = conflictingIds(
    problem,
    arrangement,
    answers.flatMap((answer) => answer.conflicting),
  );
  // Without any group this holds too, so a sketch without equations counts as solved.
  const solved = contradictory.size === 0 && answers.every((answer) => answer.solved);
  if (solved) {
    // Has to come before placing, which reads the values that the pulls set here.
    moveFreely(arrangement, pulls);
    for (const { placement } of toPlace) {
      const values = placement?.place(equals.valueOf) ?? [];
      // A value that `place` doesn't deliver becomes NaN instead of leaving an old one in its
      // place.
      placement?.unknowns.forEach((unknown, index) => equals.setValue(unknown, values[index] ?? Number.NaN));
    }
    const { unknowns } = problem.geometry;
    unknowns.values.forEach((_, unknown) => (unknowns.values[unknown] = equals.valueOf(unknown)));
  }

  // These are mere hints that something repeats; which items do is worked out only then.
  const isDoubtful = arrangement.implied.length > 0 || answers.some(({ redundant }) => redundant.length > 0);
  const redundant = isDoubtful ? redundantItems(library, problem).map(({ ownerId }) => ownerId) : [];
  return {
    solved,
    freedom: answers.reduce((sum, answer) => sum + answer.freedom, arrangement.free),
    conflicting,
    redundant: redundant.filter((id) => !conflicting.includes(id)),
  };
}

/** What no equation holds goes where it is pulled. */
function moveFreely({ equals, groups }: Arrangement, pulls: readonly Pull[]): void {
  const targets = new Map<number, number[]>();
  for (const { unknown, target } of pulls) {
    const representative = equals.representative(unknown);
    // Unknowns in a group were already pulled while that group was solved.
    if (equals.isFixed(unknown) || groups.some(({ unknowns }) => unknowns.has(representative))) continue;
    targets.set(representative, [...(targets.get(representative) ?? []), target]);
  }
  for (const [unknown, wanted] of targets) {
    // Several pulls on one merged unknown meet in the middle: 10 and 14 give 12.
    equals.setValue(unknown, wanted.reduce((sum, target) => sum + target, 0) / wanted.length);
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
  // Going through the items keeps the problem's order.
  return items
    .filter((item) => ids.has(item.ownerId) || item.equations?.some((equation) => equations.includes(equation)))
    .map(({ ownerId }) => ownerId);
}
