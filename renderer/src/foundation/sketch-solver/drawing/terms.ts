import type { ValueOf } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";

const NO_FACTOR = 1e-5;

/** An unknown and how many times it counts in a sum. */
export type Term = readonly [unknown: Unknown, factor: number];

/** How far it is from one coordinate to another, or so many times that. */
export const stepBetween = (from: Unknown, to: Unknown, times = 1): readonly Term[] => [
  [from, -times],
  [to, times],
];

/** Without what they don't depend on. */
export const nonZero = (terms: readonly Term[]): readonly Term[] =>
  terms.filter(([, factor]) => Math.abs(factor) > NO_FACTOR);

/** Also writes the slope along each of them. It runs so often that even taking the terms apart would show. */
export function sumOf(terms: readonly Term[], valueOf: ValueOf, slopes?: Float64Array): number {
  let [sum, place] = [0, 0];
  for (const term of terms) {
    sum += term[1] * valueOf(term[0]);
    if (slopes) slopes[place++] = term[1];
  }
  return sum;
}
