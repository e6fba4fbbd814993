import type { Drawing } from "../drawing/drawing.ts";
import type { Outline } from "../drawing/outlines.ts";
import { widthOf, type Axis } from "../drawing/places.ts";
import type { Term } from "../drawing/terms.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES } from "../least-change/weights.ts";

import type { Equal } from "./equals.ts";
import { keepSum } from "./kept.ts";
import { sumMeasured } from "./measures.ts";

/** Along an axis, between outlines or across one. */
export interface Distance {
  readonly axis: Axis;
  /** The outline in or on which it is. */
  readonly base: Outline | undefined;
  readonly distance: number;
  readonly terms: readonly Term[];
}

/** The share of a width by which distances may differ that are meant as equal. */
const ABOUT_EQUAL = 0.07;

/** The shorter a distance, the firmer it stays: so what is level with each other does, too. */
export const keepDistance = (weight: number, { distance, terms }: Distance, { at, near }: Drawing): Trait =>
  keepSum(distance < near ? "alignment" : "gap", weight, terms, Math.max(distance, near), at);

/** Compared with others of its kind in the same outline. */
export const equalDistance = (
  kind: "equalMargins" | "equalSteps" | "twinWindows",
  { axis, base, distance, terms }: Distance,
  { at, near }: Drawing,
): Equal => ({
  among: [kind, axis, base],
  measured: sumMeasured(terms, at),
  size: Math.max(distance, near),
  looks: [distance],
  tolerance: ABOUT_EQUAL * (base ? widthOf(base.box, axis) : distance),
  weight: PLACES[kind],
});
