import { clamp } from "#foundation/basics/math/clamp.ts";

import type { Sight } from "../drawing/sight.ts";
import { sumOf } from "../drawing/terms.ts";
import type { ValueOf } from "../problem/equations.ts";

import type { About, Measure, Measured, Trait } from "./trait.ts";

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
export function lengthTraits(about: About, weight: number, length: Measured): readonly Trait[] {
  const { unknowns, measure, drawn } = length;
  const price: Measure = (valueOf, slopes) => {
    const share = Math.max(measure(valueOf, slopes), SHORTEST) / drawn;
    const slope = share > 1 ? 1 / share : share < HALF ? 2 : 1;
    scaleSlopes(slopes, unknowns.length, slope / drawn);
    return share > 1 ? Math.log(share) : share - 1 - Math.max(HALF - share, 0);
  };
  return [{ kind: "length", about, weight, unknowns, measure: price }, shortTrait(about, weight * DEARER, length)];
}

/** Only costs once little is left of a length. */
export function shortTrait(about: About, weight: number, { unknowns, measure, drawn }: Measured): Trait {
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
 * Only costs once less than a share is left of a distance. The less it is, the more each further bit costs, down to `SHORT`;
 * from there on it costs evenly. So what lies between two walls runs into neither.
 */
export function leastTrait(
  weight: number,
  share: number,
  { distance, terms }: Pick<Sight, "distance" | "terms">,
  at: ValueOf,
): Trait {
  const rest = distance - sumOf(terms, at);
  const measure: Measure = (valueOf, slopes) => {
    const left = (rest + sumOf(terms, valueOf)) / distance;
    const near = clamp(left, SHORT, share);
    terms.forEach(([, factor], i) => (slopes[i] = (-factor * share) / near / distance));
    return share * (Math.log(share / near) + 1 - left / near);
  };
  return { kind: "limit", about: "gap", weight, unknowns: terms.map(([unknown]) => unknown), measure };
}
