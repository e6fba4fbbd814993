import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";

import { arrange } from "./arrangement.ts";
import { connectParts } from "./connected-parts.ts";
import { EqualUnknowns } from "./equal-unknowns.ts";
import { MovableGroup } from "./movable-group.ts";

/**
 * The items that take no freedom from what the ones before them leave, shapes apart. One that is half implied stays:
 * it still holds something. Only what is connected with the suspected unknowns is looked at.
 */
export function redundantItems(
  whole: SolverProblem,
  suspects: ReadonlySet<Unknown>,
  implied: readonly SolverItem[],
): readonly SolverItem[] {
  const problem = connectedWith(whole, suspects);
  const { items } = problem;
  const redundant: SolverItem[] = [];
  const freedomOfFirst = (count: number): number => {
    const { equals, groups, free } = arrange({ ...problem, items: items.slice(0, count) });
    return groups.reduce((sum, group) => sum + new MovableGroup(group, equals).rank().freedom, free);
  };
  // The likely ones are tried alone first, which mostly spares the halving.
  const likely = items.flatMap((item, index) => (item.isNewest || item === implied[0] ? [index, index + 1] : []));
  /** Divides the range until only items are left that take less than they could. */
  function search(start: number, end: number, before: number, after: number): void {
    const range = items.slice(start, end);
    const mostTaken = range.reduce((sum, item) => sum + conditionCount(item), 0);
    if (before - after === mostTaken || range.every((item) => item.isShape)) return;
    const [only] = range;
    if (only && range.length === 1) {
      if (before === after) redundant.push(only);
      return;
    }
    const middle = likely.find((index) => index > start && index < end) ?? (start + end) >> 1;
    const between = freedomOfFirst(middle);
    search(start, middle, before, between);
    search(middle, end, between, after);
  }
  search(0, items.length, freedomOfFirst(0), freedomOfFirst(items.length));
  return redundant;
}

const conditionCount = ({ asks: { equal = [], equations = [] } }: SolverItem): number =>
  equations.reduce((sum, { placement }) => sum + (placement?.unknowns.length ?? 1), equal.length);

/** Items between constants are connected with everything. */
function connectedWith(problem: SolverProblem, suspects: ReadonlySet<Unknown>): SolverProblem {
  const parts = [
    ...problem.definitions.map((part) => ({ part, unknowns: part.unknowns })),
    ...problem.items.map((part) => ({ part, unknowns: unknownsOf(part) })),
  ];
  const related = new Set(
    connectParts(parts, new EqualUnknowns(problem.geometry.unknowns))
      .filter(({ unknowns }) => unknowns.size === 0 || [...unknowns].some((unknown) => suspects.has(unknown)))
      .flatMap((group) => group.parts.map(({ part }) => part)),
  );
  return {
    ...problem,
    definitions: problem.definitions.filter((definition) => related.has(definition)),
    items: problem.items.filter((item) => related.has(item)),
  };
}

export const unknownsOf = ({ asks: { equal = [], equations = [] } }: SolverItem): readonly Unknown[] => [
  ...equal.flat(),
  ...equations.flatMap(({ unknowns }) => unknowns),
];
