import type { Measured } from "../drawing/drawing.ts";
import { SHORTEST } from "../drawing/measures.ts";

import type { About, Trait } from "./trait.ts";

type Counted = Pick<Trait, "kind" | "about" | "weight"> & Partial<Pick<Trait, "size" | "freeTo">>;

/** All have the same fields in the same order: so the engine reads them fastest. */
const traitOf = (
  { unknowns, measure, drawn }: Measured,
  { kind, about, weight, size = 1, freeTo = 0 }: Counted,
): Trait => ({ unknowns, measure, drawn, kind, about, weight, size, freeTo });

/** Each further bit costs as much, up and down; by shares of a size. */
export const keep = (about: About, weight: number, measured: Measured, size = 1): Trait =>
  traitOf(measured, { kind: "other", about, weight, size });

/** Only costs once it is more than a limit. */
export const keepBelow = (weight: number, limit: number, measured: Measured): Trait =>
  traitOf({ ...measured, drawn: limit }, { kind: "limit", about: "form", weight });

export const keepTurn = (weight: number, turn: Measured): Trait =>
  traitOf(turn, { kind: "turn", about: "form", weight });

/** Below this share of its length a line is hard to recognise... */
export const SHORT = 0.15;
/** ...and shrinks only for that many times the price. */
const DEARER = 10;
const HALF = 0.5;

/**
 * Growing costs less and less, so that few lengths grow much. Shrinking costs evenly, so that one shrinks before the next,
 * but from half on twice as much, so that others shrink, too. For a weight of 1:
 *
 * | Times as long | ¼ | ½   | 1 | 2   | 4   |
 * | ------------- | - | --- | - | --- | --- |
 * | Costs         | 1 | 0.5 | 0 | 0.7 | 1.4 |
 */
export const keepLength = (about: About, weight: number, length: Measured): readonly Trait[] =>
  length.drawn > SHORTEST
    ? [
        traitOf(length, { kind: "length", about, weight }),
        traitOf(length, { kind: "limit", about, weight: weight * DEARER, freeTo: SHORT }),
      ]
    : [];

/** Something must be left of it. */
export const keepAny = (weight: number, length: Measured): Trait => keepSome(weight * DEARER, SHORT, length);

/**
 * Free while at least that share of it is left, then ever dearer down to `SHORT`, and evenly dear below. So what lies between
 * two walls runs into neither.
 */
export const keepSome = (weight: number, share: number, measured: Measured): Trait =>
  traitOf(measured, { kind: "limit", about: "form", weight, freeTo: share });

/** How much a trait has changed when this is measured of it. */
export function changeOf({ kind, drawn, size, freeTo }: Trait, measured: number): number {
  if (kind === "length") {
    const share = Math.max(measured, SHORTEST) / drawn;
    if (share > 1) return Math.log(share);
    return share > HALF ? share - 1 : 2 * share - 1 - HALF;
  }
  if (freeTo === 0) return (measured - drawn) / size;
  const left = measured / drawn;
  const near = Math.max(left, SHORT);
  return Math.log(freeTo / near) + 1 - left / near;
}

/** How much more it changes when more is measured. */
export function slopeOf({ kind, drawn, size, freeTo }: Trait, measured: number): number {
  if (kind === "length") {
    const share = Math.max(measured, SHORTEST) / drawn;
    return (share > 1 ? 1 / share : share > HALF ? 1 : 2) / drawn;
  }
  return freeTo === 0 ? 1 / size : -1 / Math.max(measured / drawn, SHORT) / drawn;
}
