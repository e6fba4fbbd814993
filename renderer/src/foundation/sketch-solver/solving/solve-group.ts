import type { Equation } from "../problem/equations.ts";

import type { EquationGroup } from "./arrangement.ts";
import { SAME_VALUE, type EqualUnknowns } from "./equal-unknowns.ts";
import { MovableGroup } from "./movable-group.ts";
import { moveToSolution } from "./nearest-solution.ts";

/** Moves a group to some solution, and tells whether it found one. */
export type LastResort = (group: EquationGroup, equals: EqualUnknowns) => boolean;

interface GroupAnswer {
  readonly solved: boolean;
  /** Degrees of freedom left. */
  readonly freedom: number;
  /** Whether some of its equations say the same. */
  readonly repeats: boolean;
  /** Equations that contradict one another. */
  readonly conflicting: readonly Equation[];
}

/** The library's effort grows with the cube of the unknowns: with 600 it takes a second. */
const MOST_FOR_LIBRARY = 300;

/** Solves a group from where it stands; without a solution it stays there. */
export function solveGroup(lastResort: LastResort | null, group: EquationGroup, equals: EqualUnknowns): GroupAnswer {
  const movable = new MovableGroup(group, equals);
  const start = movable.place;
  // The nearest solution is usually found at once. Where no way leads to it, there may still be another.
  let solved = group.unknowns.size > 0 ? moveToSolution(movable) : movable.error < SAME_VALUE;
  if (!solved) movable.put(start);
  if (!solved && lastResort && group.unknowns.size < MOST_FOR_LIBRARY) {
    solved = lastResort(group, equals) && movable.error < SAME_VALUE;
    if (!solved) movable.put(start);
  }
  const { freedom, repetitions } = movable.rank();
  return { solved, freedom, repeats: repetitions > 0, conflicting: solved ? [] : movable.contradictions() };
}
