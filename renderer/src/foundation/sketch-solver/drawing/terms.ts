import type { Measured } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";

/** An unknown and how many times it counts in a sum. */
export type Term = readonly [unknown: Unknown, factor: number];

/** How far it is from one coordinate to another, or so many times that. */
export const stepBetween = (from: Unknown, to: Unknown, times = 1): readonly Term[] => [
  [from, -times],
  [to, times],
];

/** Their sum, which may be drawn as more or less: by as much as what doesn't count, such as the radius of a hole. */
export function sumMeasured(terms: readonly Term[], at: ValueOf, drawn?: number): Measured {
  const rest = drawn === undefined ? 0 : drawn - sumOf(terms, at);
  return {
    unknowns: terms.map(([unknown]) => unknown),
    measure: (valueOf, slopes) => rest + sumOf(terms, valueOf, slopes),
    drawn: drawn ?? sumOf(terms, at),
  };
}

/** Also writes the slope along each of them. It runs so often that even taking the terms apart would show. */
function sumOf(terms: readonly Term[], valueOf: ValueOf, slopes?: Float64Array): number {
  let [sum, place] = [0, 0];
  for (const term of terms) {
    sum += term[1] * valueOf(term[0]);
    if (slopes) slopes[place++] = term[1];
  }
  return sum;
}
