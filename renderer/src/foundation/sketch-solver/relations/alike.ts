import { spotTerms, WAYS, type Axis, type Spot } from "../drawing/outline.ts";
import { joinTerms, type Term } from "../drawing/terms.ts";
import type { About, Trait } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine } from "../problem/unknowns.ts";

import { placeTrait } from "./trait-kinds.ts";

/** How far it is from one place to another along an axis. */
export interface Reach {
  readonly length: number;
  readonly terms: readonly Term[];
}

export const reachBetween = (from: Spot, to: Spot, axis: Axis): Reach => ({
  length: to.place[axis] - from.place[axis],
  terms: [...spotTerms(to, WAYS[axis][1]), ...spotTerms(from, WAYS[axis][1], -1)],
});

export const reachOf = ({ a, b }: SolverLine, axis: "x" | "y", at: ValueOf): Reach => ({
  length: at(b[axis]) - at(a[axis]),
  terms: [
    [b[axis], 1],
    [a[axis], -1],
  ],
});

/** What was alike stays so: one gets so many times as long as the other does. */
export function alikeTraits(
  about: About,
  weight: number,
  [one, other]: readonly [Reach, Reach],
  size: number,
  at: ValueOf,
): readonly Trait[] {
  const times = one.length / other.length;
  const terms = [...one.terms, ...other.terms.map(([place, factor]): Term => [place, -times * factor])];
  return [placeTrait(about, weight, joinTerms(terms), size, at)];
}
