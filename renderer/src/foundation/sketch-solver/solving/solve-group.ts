import type { Equation } from "../problem/equations.ts";

import type { EquationGroup } from "./arrangement.ts";
import { SAME_VALUE, type EqualUnknowns } from "./equal-unknowns.ts";
import { solveByLibrary } from "./gcs-system.ts";
import type { Planegcs } from "./load-planegcs.ts";
import { MovableGroup } from "./movable-group.ts";
import { moveToSolution } from "./nearest-solution.ts";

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
export function solveGroup(library: Planegcs, group: EquationGroup, equals: EqualUnknowns): GroupAnswer {
  const movable = new MovableGroup(group, equals);
  const start = movable.place;
  // The nearest solution is usually found at once. Where no way leads to it, the library may still know another.
  let solved = group.unknowns.size > 0 ? moveToSolution(movable) : movable.error < SAME_VALUE;
  if (!solved) movable.put(start);
  if (!solved && group.unknowns.size < MOST_FOR_LIBRARY) {
    solved = solveByLibrary(library, group, equals) && movable.error < SAME_VALUE;
    if (!solved) movable.put(start);
  }
  const { freedom, repetitions } = movable.rank();
  return { solved, freedom, repeats: repetitions > 0, conflicting: solved ? [] : movable.contradictions() };
}
