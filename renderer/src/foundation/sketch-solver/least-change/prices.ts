import { SHORTEST, type Measure, type Measured } from "../drawing/measures.ts";

import type { About, Trait } from "./trait.ts";

/** Each further bit costs as much, up and down; by shares of a size. */
export const keep = (about: About, weight: number, { unknowns, measure, drawn }: Measured, size = 1): Trait => ({
  kind: "other",
  about,
  weight,
  unknowns,
  measure: (valueOf, slopes) => {
    const change = measure(valueOf, slopes) - drawn;
    if (size !== 1) scaleSlopes(slopes, unknowns.length, 1 / size);
    return change / size;
  },
});

export const keepTurn = (weight: number, { unknowns, measure }: Measured): Trait => ({
  kind: "turn",
  about: "form",
  weight,
  unknowns,
  measure,
});

/** Below this share of its length a line is hard to recognise... */
export const SHORT = 0.15;
/** ...and shrinks only for that many times the price. */
export const DEARER = 10;
/** From half of its length on, each further bit costs as much again, so that others shrink, too. */
const HALF = 0.5;

/**
 * A length costs less and less the more it grows, so that few grow much. Shrinking costs evenly, so that one shrinks
 * before the next.
 */
export function keepLength(about: About, weight: number, length: Measured): readonly Trait[] {
  if (!(length.drawn > SHORTEST)) return [];
  const { unknowns, measure, drawn } = length;
  const price: Measure = (valueOf, slopes) => {
    const share = Math.max(measure(valueOf, slopes), SHORTEST) / drawn;
    const slope = share > 1 ? 1 / share : share < HALF ? 2 : 1;
    scaleSlopes(slopes, unknowns.length, slope / drawn);
    return share > 1 ? Math.log(share) : share - 1 - Math.max(HALF - share, 0);
  };
  return [{ kind: "length", about, weight, unknowns, measure: price }, keepSome(weight * DEARER, SHORT, length, about)];
}

/** What costs another price has other slopes, too. */
function scaleSlopes(slopes: Float64Array, count: number, factor: number): void {
  for (let i = 0; i < count; i++) slopes[i] = (slopes[i] ?? 0) * factor;
}

/**
 * Only costs once less than a share is left. The less it is, the more each further bit costs, down to `SHORT`; from there on it
 * costs evenly. So what lies between two walls runs into neither.
 */
export function keepSome(
  weight: number,
  share: number,
  { unknowns, measure, drawn }: Measured,
  about: About = "form",
): Trait {
  const shortage: Measure = (valueOf, slopes) => {
    const left = measure(valueOf, slopes) / drawn;
    const near = Math.max(left, SHORT);
    scaleSlopes(slopes, unknowns.length, -1 / near / drawn);
    return Math.log(share / near) + 1 - left / near;
  };
  return { kind: "limit", about, weight, unknowns, measure: shortage };
}
