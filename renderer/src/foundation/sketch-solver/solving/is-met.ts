/*
 * Tells whether given values satisfy one equation, or everything an item asks for, to within
 * SAME_VALUE.
 */
import type { Equation, ValueOf } from "../problem/equations.ts";
import type { SolverItem } from "../problem/solver-problem.ts";

import { SAME_VALUE } from "./equal-unknowns.ts";

/**
 * An error that is NaN fails the comparison, so it counts as unsolved.
 */
export const isSolved = ({ errors }: Equation, valueOf: ValueOf): boolean =>
  errors(valueOf).every((error) => Math.abs(error) < SAME_VALUE);

export const isMet = ({ asks: { equal = [], equations = [] } }: SolverItem, valueOf: ValueOf): boolean =>
  equal.every(([a, b]) => Math.abs(valueOf(a) - valueOf(b)) < SAME_VALUE) &&
  equations.every((equation) => isSolved(equation, valueOf));
