import type { Term } from "../drawing/terms.ts";
import { lengthTraits, SHORTEST } from "../least-change/prices.ts";
import type { About, Measured, Trait } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine } from "../problem/unknowns.ts";

import { lengthOf, sumMeasured, together, turnOf } from "./measures.ts";

/** Stays what it was, or gets what is wanted. */
export const keep = (about: About, weight: number, { unknowns, measure, drawn }: Measured, wanted = drawn): Trait => ({
  kind: "other",
  about,
  weight,
  unknowns,
  measure: (valueOf, slopes) => measure(valueOf, slopes) - wanted,
});

/** The same by shares of a size. */
export const keepShare = (about: About, weight: number, measured: Measured, size: number): Trait =>
  keep(about, weight, together([measured, 1 / size]));

/** A sum of coordinates, each times its factor, by shares of a size. */
export function keepSum(about: About, weight: number, terms: readonly Term[], size: number, at: ValueOf): Trait {
  // There are so many of these that another function around each would show.
  const shares = terms.map(([unknown, factor]): Term => [unknown, factor / size]);
  return keep(about, weight, sumMeasured(shares, at));
}

export function keepLength(about: About, weight: number, line: SolverLine, at: ValueOf): readonly Trait[] {
  const length = lengthOf(line, at);
  return length.drawn > SHORTEST ? lengthTraits(about, weight, length) : [];
}

export const keepDirection = (weight: number, line: SolverLine, at: ValueOf): Trait => ({
  kind: "turn",
  about: "line",
  weight,
  ...turnOf(line, at),
});
