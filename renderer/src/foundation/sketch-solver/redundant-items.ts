import { arrange } from "./arrangement.ts";
import { groupFreedom } from "./gcs-system.ts";
import type { Planegcs } from "./load-planegcs.ts";
import type { SolverItem } from "./solver-item.ts";
import type { SolverProblem } from "./solver-problem.ts";

/**
 * The items that take no freedom from what the ones before them leave, shapes apart. One that is half implied stays:
 * it still holds something.
 */
export function redundantItems(library: Planegcs, problem: SolverProblem): readonly SolverItem[] {
  const redundant: SolverItem[] = [];
  const freedomOf = (count: number): number => {
    const { equals, groups, free } = arrange(problem, problem.items.slice(0, count));
    return groups.reduce((sum, group) => sum + groupFreedom(library, group, equals), free);
  };
  /** Halves the range until only items that take less than they could are left. */
  function search(start: number, end: number, before: number, after: number): void {
    const range = problem.items.slice(start, end);
    const expected = range.reduce((sum, item) => sum + conditionCount(item), 0);
    if (before - after === expected || range.every((item) => item.isShape)) return;
    const [only] = range;
    if (only && range.length === 1) {
      if (before === after) redundant.push(only);
      return;
    }
    const middle = (start + end) >> 1;
    const between = freedomOf(middle);
    search(start, middle, before, between);
    search(middle, end, between, after);
  }
  search(0, problem.items.length, freedomOf(0), freedomOf(problem.items.length));
  return redundant;
}

const conditionCount = ({ equal = [], equations = [] }: SolverItem): number =>
  equations.reduce((sum, { placement }) => sum + (placement?.unknowns.length ?? 1), equal.length);
