import type { EqualUnknowns } from "./equal-unknowns.ts";
import type { EquationGroup } from "./arrangement.ts";
import { SparseSymmetric } from "./sparse-symmetric.ts";
import type { Unknown } from "../problem/unknowns.ts";

/** For slopes: rounding and curvature each spoil about the ninth digit. */
const PROBE = 1e-5;
/** Lets equations depend on one another. */
const SLACK = 1e-11;

/** By unknown, in the group's order. */
export type Step = Float64Array;

/**
 * A group as its slopes show it where it stands. The function it gives finds the step that comes closest to a wish, by
 * the weights of the unknowns, among those that meet the equations.
 */
export function lineariseGroup(
  { parts: equations, unknowns }: EquationGroup,
  equals: EqualUnknowns,
  weightOf: (unknown: Unknown) => number = () => 1,
): (wish: Step) => Step {
  const order = [...unknowns];
  const indices = new Map(order.map((unknown, index) => [unknown, index]));
  const weights = Float64Array.from(order, (unknown) => weightOf(unknown) * equals.reluctanceOf(unknown));
  const errors: number[] = [];
  const slopes: (readonly [row: number, index: number, slope: number])[] = [];
  for (const equation of equations) {
    const first = errors.length;
    errors.push(...equation.errors(equals.valueOf));
    for (const unknown of new Set(equation.unknowns.map((each) => equals.representative(each)))) {
      const index = indices.get(unknown);
      if (index === undefined) continue; // constant
      const value = equals.valueOf(unknown);
      equals.setValue(unknown, value + PROBE);
      const after = equation.errors(equals.valueOf);
      equals.setValue(unknown, value - PROBE);
      const before = equation.errors(equals.valueOf);
      equals.setValue(unknown, value);
      after.forEach((error, i) => {
        const slope = (error - (before[i] ?? 0)) / (2 * PROBE);
        if (slope !== 0) slopes.push([first + i, index, slope]);
      });
    }
  }

  const count = order.length;
  const matrix = new SparseSymmetric(count + errors.length);
  weights.forEach((weight, index) => matrix.add(index, index, weight));
  for (const row of errors.keys()) matrix.add(count + row, count + row, -SLACK);
  for (const [row, index, slope] of slopes) matrix.add(count + row, index, slope);
  const solve = matrix.eliminate();
  return (wish) => {
    const side = new Float64Array(count + errors.length);
    wish.forEach((value, index) => (side[index] = value * (weights[index] ?? 0)));
    errors.forEach((error, row) => (side[count + row] = -error));
    solve(side);
    return side.subarray(0, count);
  };
}
