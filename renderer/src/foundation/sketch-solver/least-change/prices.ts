import type { Measure, Measured } from "../drawing/drawing.ts";
import { SHORTEST } from "../drawing/measures.ts";

import type { About, Trait } from "./trait.ts";

/** Each further bit costs as much, up and down; by shares of a size. */
export const keep = (about: About, weight: number, { unknowns, measure, drawn }: Measured, size = 1): Trait => ({
  kind: "other",
  about,
  weight,
  unknowns,
  measure: (valueOf, slopes) => {
    const change = measure(valueOf, slopes) - drawn;
    scaleSlopes(slopes, unknowns.length, 1 / size);
    return change / size;
  },
});

/** Only costs once it is more than a limit. */
export const keepBelow = (weight: number, limit: number, measured: Measured): Trait => ({
  ...keep("form", weight, { ...measured, drawn: limit }),
  kind: "limit",
});

export const keepTurn = (weight: number, turn: Measured): Trait => ({ ...turn, kind: "turn", about: "form", weight });

/** Below this share of its length a line is hard to recognise... */
export const SHORT = 0.15;
/** ...and shrinks only for that many times the price. */
const DEARER = 10;
const HALF = 0.5;

/** Of a length that is so many times what it was; less than nothing where it shrinks. Also how that changes with it. */
function priceOf(share: number): readonly [price: number, slope: number] {
  if (share > 1) return [Math.log(share), 1 / share];
  return share > HALF ? [share - 1, 1] : [2 * share - 1 - HALF, 2];
}

/**
 * Growing costs less and less, so that few lengths grow much. Shrinking costs evenly, so that one shrinks before the next,
 * but from half on twice as much, so that others shrink, too. For a weight of 1:
 *
 * | Times as long | ¼ | ½   | 1 | 2   | 4   |
 * | ------------- | - | --- | - | --- | --- |
 * | Costs         | 1 | 0.5 | 0 | 0.7 | 1.4 |
 */
export function keepLength(about: About, weight: number, length: Measured): readonly Trait[] {
  const { unknowns, measure, drawn } = length;
  if (!(drawn > SHORTEST)) return [];
  const grown: Measure = (valueOf, slopes) => {
    const [price, slope] = priceOf(Math.max(measure(valueOf, slopes), SHORTEST) / drawn);
    scaleSlopes(slopes, unknowns.length, slope / drawn);
    return price;
  };
  return [
    { kind: "length", about, weight, unknowns, measure: grown },
    { ...keepAny(weight, length), about },
  ];
}

/** Something must be left of it. */
export const keepAny = (weight: number, length: Measured): Trait => keepSome(weight * DEARER, SHORT, length);

/**
 * Free while at least that share of it is left, then ever dearer down to `SHORT`, and evenly dear below. So what lies between
 * two walls runs into neither.
 */
export function keepSome(weight: number, share: number, { unknowns, measure, drawn }: Measured): Trait {
  const shortage: Measure = (valueOf, slopes) => {
    const left = measure(valueOf, slopes) / drawn;
    const near = Math.max(left, SHORT);
    scaleSlopes(slopes, unknowns.length, -1 / near / drawn);
    return Math.log(share / near) + 1 - left / near;
  };
  return { kind: "limit", about: "form", weight, unknowns, measure: shortage };
}

/** What costs another price has other slopes, too. */
function scaleSlopes(slopes: Float64Array, count: number, factor: number): void {
  for (let i = 0; i < count; i++) slopes[i] = (slopes[i] ?? 0) * factor;
}
