import type { Equation } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";

import type { EqualUnknowns } from "./equal-unknowns.ts";

export interface PlacedUnknowns {
  readonly toSolve: readonly Equation[];
  /** In the order in which they can be computed, once the others are solved. */
  readonly toPlace: readonly Equation[];
}

/**
 * Takes out the equations that only say where something follows the rest, like the copies of a pattern: a few hundred
 * holes are then no more to solve than the first.
 */
export function separatePlaced(
  equations: readonly Equation[],
  equals: EqualUnknowns,
  /** Tells unknowns that are to be solved in any case. */
  isWanted: (unknown: Unknown) => boolean,
): PlacedUnknowns {
  // An equation may name an unknown twice, like a point mirrored about a line that ends there: it can't follow itself.
  const uses = new Map<Unknown, number>();
  const count = ({ unknowns }: Equation, step: number): void => {
    for (const unknown of unknowns) uses.set(unknown, (uses.get(unknown) ?? 0) + step);
  };
  for (const equation of equations) count(equation, 1);

  const follows = (unknown: Unknown): boolean =>
    uses.get(unknown) === 1 && equals.isAlone(unknown) && !equals.isFixed(unknown) && !isWanted(unknown);
  const toPlace: Equation[] = [];
  let toSolve = equations;
  // Copies follow earlier copies, so most chains unravel in one pass from the end.
  for (let before = -1; before !== toSolve.length;) {
    before = toSolve.length;
    const rest: Equation[] = [];
    for (const equation of toSolve.toReversed()) {
      if (equation.placement?.unknowns.every(follows)) {
        count(equation, -1);
        toPlace.push(equation);
      } else rest.push(equation);
    }
    toSolve = rest.toReversed();
  }
  return { toSolve, toPlace: toPlace.toReversed() };
}
