import type { Equation } from "../problem/equations.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";

import { connectParts, type ConnectedParts } from "./connected-parts.ts";
import { EqualUnknowns } from "./equal-unknowns.ts";
import { separatePlaced } from "./placed-unknowns.ts";

/** Equations to solve together. */
export type EquationGroup = ConnectedParts<Equation>;

/** A problem made ready to solve: of a usual sketch little is left in groups, and the groups are small. */
export interface Arrangement {
  readonly equals: EqualUnknowns;
  readonly groups: readonly EquationGroup[];
  /** Computed from the rest once that is solved, in this order. */
  readonly toPlace: readonly Equation[];
  /** How many unknowns nothing holds. */
  readonly free: number;
  /** Items that only ask for what the ones before them say. */
  readonly implied: readonly SolverItem[];
  /** By the items' owners, constants that can't be equal as asked. */
  readonly contradictory: ReadonlyMap<string, readonly Unknown[]>;
}

/** `isWanted` tells unknowns to solve even where they could be computed from the rest. */
export function arrange(problem: SolverProblem, isWanted: (unknown: Unknown) => boolean = () => false): Arrangement {
  const { unknowns } = problem.geometry;
  const equals = new EqualUnknowns(unknowns);
  const implied: SolverItem[] = [];
  const contradictory = new Map<string, readonly Unknown[]>();
  for (const item of problem.items) {
    const { ownerId, isShape = false } = item;
    const { equal = [], equations = [] } = item.asks;
    let saysMore = isShape || equations.length > 0;
    for (const [a, b] of equal) {
      const result = equals.join(a, b, ownerId);
      if (result === "contradictory") contradictory.set(ownerId, [a, b]);
      if (result !== "implied") saysMore = true;
    }
    if (!saysMore) implied.push(item);
  }

  const equations = [...problem.definitions, ...problem.items.flatMap(({ asks }) => asks.equations ?? [])];
  const { toSolve, toPlace } = separatePlaced(equations, equals, isWanted);
  const groups = connectParts(toSolve, equals);
  let free = 0;
  for (const unknown of unknowns.values.keys()) {
    if (equals.representative(unknown) === unknown && !equals.isFixed(unknown)) free += 1;
  }
  for (const { placement } of toPlace) free -= placement?.unknowns.length ?? 0;
  for (const group of groups) free -= group.unknowns.size;
  return { equals, groups, toPlace, free, implied, contradictory };
}
