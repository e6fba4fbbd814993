import type { Drawing } from "../drawing/drawing.ts";
import type { Measured } from "../drawing/measures.ts";
import type { Outline } from "../drawing/outlines.ts";
import { widthOf, type Axis } from "../drawing/places.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES } from "../least-change/weights.ts";

import { ABOUT_EQUAL, type Equal } from "./equals.ts";

/** Along an axis, between outlines or across one. */
export interface Distance {
  readonly axis: Axis;
  /** The outline in or on which it is. */
  readonly base: Outline | undefined;
  readonly distance: Measured;
}

/** The shorter a distance, the firmer it stays: so what is level with each other does, too. */
export const keepDistance = (weight: number, { distance }: Distance, { near }: Drawing): Trait =>
  keep(distance.drawn < near ? "alignment" : "form", weight, distance, Math.max(distance.drawn, near));

/** Compared with others of its kind in the same outline. */
export const equalDistance = (
  kind: "equalMargins" | "equalSteps" | "twinWindows",
  { axis, base, distance }: Distance,
): Equal => ({
  among: [kind, axis, base],
  measured: distance,
  tolerance: ABOUT_EQUAL * (base ? widthOf(base.box, axis) : distance.drawn),
  weight: PLACES[kind],
});
