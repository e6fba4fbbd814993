import type { Equation } from "./equations.ts";
import type { Unknown } from "./unknowns.ts";

/** What one constraint, dimension or shape asks of the unknowns. */
export interface SolverPrimitives {
  /** Pairs with one value. */
  readonly equal?: readonly (readonly [Unknown, Unknown])[];
  readonly equations?: readonly Equation[];
}

export interface SolverItem extends SolverPrimitives {
  /** The constraint, dimension or entity. */
  readonly ownerId: string;
  /** What makes points an arc or an ellipse; other constraints may well imply it. */
  readonly isShape?: boolean;
}
