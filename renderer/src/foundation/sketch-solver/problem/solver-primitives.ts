import type { Equation } from "./equations.ts";
import type { Unknown } from "./unknowns.ts";

/** What is asked of the unknowns. */
export interface SolverPrimitives {
  /** Pairs with one value. */
  readonly equal?: readonly (readonly [Unknown, Unknown])[];
  readonly equations?: readonly Equation[];
}
