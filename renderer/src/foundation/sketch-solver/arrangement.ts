import { EqualUnknowns } from "./equal-unknowns.ts";
import type { Equation } from "./equations.ts";
import { independentGroups, type EquationGroup } from "./independent-groups.ts";
import { separatePlaced } from "./placed-unknowns.ts";
import type { SolverItem } from "./solver-item.ts";
import type { SolverProblem } from "./solver-problem.ts";
import type { Unknown } from "./unknowns.ts";

/** Items made ready to solve: little of a usual sketch is left to the library. */
export interface Arrangement {
  readonly equals: EqualUnknowns;
  readonly groups: readonly EquationGroup[];
  /** Computed from the rest once that is solved, in this order. */
  readonly toPlace: readonly Equation[];
  /** Unknowns that nothing holds. */
  readonly free: number;
  /** Items that can't hold, since they ask constants to be equal that aren't. */
  readonly contradictory: ReadonlyMap<string, readonly Unknown[]>;
  /** Whether an item only asks for what the ones before it say. */
  readonly hasImplied: boolean;
}

/** `wanted` are unknowns that are to be solved even where they could be computed from the rest. */
export function arrange(
  { geometry }: SolverProblem,
  items: readonly SolverItem[],
  wanted: readonly Unknown[] = [],
): Arrangement {
  const { unknowns, definitions } = geometry;
  const equals = new EqualUnknowns(unknowns);
  const contradictory = new Map<string, readonly Unknown[]>();
  let hasImplied = false;
  for (const { ownerId, isShape = false, equal = [], equations = [] } of items) {
    let adds = equations.length > 0 || isShape;
    for (const [a, b] of equal) {
      const result = equals.join(a, b, ownerId);
      if (result === "contradictory") contradictory.set(ownerId, [a, b]);
      if (result !== "implied") adds = true;
    }
    if (!adds) hasImplied = true;
  }

  const equations = [...definitions, ...items.flatMap((item) => item.equations ?? [])];
  const { toSolve, toPlace } = separatePlaced(equations, equals, new Set(wanted));
  const groups = independentGroups(toSolve, equals);
  let free = 0;
  for (let unknown = 0; unknown < unknowns.values.length; unknown++) {
    if (equals.representative(unknown) === unknown && !equals.isFixed(unknown)) free += 1;
  }
  for (const { placement } of toPlace) free -= placement?.unknowns.length ?? 0;
  for (const group of groups) free -= group.unknowns.size;
  return { equals, groups, toPlace, free, contradictory, hasImplied };
}
