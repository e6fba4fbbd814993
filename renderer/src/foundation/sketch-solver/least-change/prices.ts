import { clamp } from "#foundation/basics/math/clamp.ts";

import { sumOf, type Term } from "../drawing/terms.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";

import type { About, Measure, Trait } from "./trait.ts";

/** Below this share of its length a line is hard to recognise... */
export const SHORT = 0.15;
/** ...and shrinks only for that many times the price. */
const DEARER = 10;
/** From half of its length on, each further bit costs as much again, so that others shrink, too. */
const HALF = 0.5;
/** Millimetres. */
export const SHORTEST = 1e-6;

/**
 * A length costs less and less the more it grows, so that few grow much. Shrinking costs evenly, so that one shrinks
 * before the next.
 */
export function lengthTraits(
  about: About,
  weight: number,
  unknowns: readonly Unknown[],
  drawn: number,
  measure: Measure,
): readonly Trait[] {
  const change: Measure = (valueOf, slopes) => {
    const length = Math.max(measure(valueOf, slopes), SHORTEST);
    const size = Math.max(length, drawn);
    const beyondHalf = Math.max(HALF - length / drawn, 0);
    scaleSlopes(slopes, unknowns.length, (beyondHalf > 0 ? 2 : 1) / size);
    return Math.log(size / drawn) + length / size - 1 - beyondHalf;
  };
  return [
    { kind: "length", about, weight, unknowns, measure: change },
    shortageTrait(about, weight * DEARER, unknowns, drawn, measure),
  ];
}

/** Only costs once little is left of a length. */
export function shortageTrait(
  about: About,
  weight: number,
  unknowns: readonly Unknown[],
  drawn: number,
  measure: Measure,
): Trait {
  const shortage: Measure = (valueOf, slopes) => {
    const length = Math.max(measure(valueOf, slopes), SHORTEST);
    scaleSlopes(slopes, unknowns.length, -1 / length);
    return Math.log((SHORT * drawn) / length);
  };
  return { kind: "limit", about, weight, unknowns, measure: shortage };
}

/** What costs another price has other slopes, too. */
export function scaleSlopes(slopes: Float64Array, count: number, factor: number): void {
  for (let i = 0; i < count; i++) slopes[i] = (slopes[i] ?? 0) * factor;
}

/**
 * A share must be left of a distance. Its change is the sum of the coordinates in `terms`, which give way, and of the radii
 * in `sizes`, which don't. The less is left, the more each further bit costs: so what lies between two walls runs into
 * neither.
 */
export function leastTrait(
  about: About,
  weight: number,
  share: number,
  distance: number,
  terms: readonly Term[],
  sizes: readonly Term[],
  at: ValueOf,
): Trait {
  const rest = distance - sumOf(terms, at) - sumOf(sizes, at);
  const measure: Measure = (valueOf, slopes) => {
    const left = (rest + sumOf(terms, valueOf) + sumOf(sizes, valueOf)) / distance;
    const near = clamp(left, SHORT, share);
    terms.forEach(([, factor], i) => (slopes[i] = (-factor * share) / near / distance));
    return share * (Math.log(share / near) + 1 - left / near);
  };
  return { kind: "limit", about, weight, unknowns: terms.map(([unknown]) => unknown), measure };
}
