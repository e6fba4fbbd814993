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

/**
 * Solves a group where it stands. The nearest solution is usually found at once, with an effort that grows with the
 * group; the library's grows with its cube, so it is asked only where that fails, and where it must tell why.
 */
export function solveGroup(library: Planegcs, group: EquationGroup, equals: EqualUnknowns): GroupAnswer {
  const movable = new MovableGroup(group, equals);
  const start = movable.place;
  const isInPlace = group.unknowns.size === 0 && movable.error < SAME_VALUE;
  let answer: Pick<GroupAnswer, "solved" | "conflicting"> = { solved: true, conflicting: [] };
  if (!isInPlace && !moveToSolution(movable)) {
    movable.put(start);
    answer = solveByLibrary(library, group, equals);
  }
  const { freedom, repetitions } = movable.rank();
  return { ...answer, freedom, repeats: repetitions > 0 };
}
