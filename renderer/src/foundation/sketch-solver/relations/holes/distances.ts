import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Axis, Outline } from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import type { SolverPoint } from "../../problem/unknowns.ts";
import { placeTrait } from "../trait-kinds.ts";

/** Of what lies in an outline or stands on it: along an axis, or from the middle of a disc. */
export interface Distance {
  readonly kind: keyof typeof WEIGHTS;
  readonly axis?: Axis;
  /** The outline, or the middle of the disc. */
  readonly base: Outline | SolverPoint;
  /** Of the outline. */
  readonly width: number;
  readonly distance: number;
  readonly terms: readonly Term[];
}

const WEIGHTS = {
  /** From the outline to what lies in it, and between windows. */
  margin: PLACES.equalMargins,
  /** From one to the next. */
  step: PLACES.equalSteps,
  /** Of windows and pockets. */
  width: PLACES.twinWindows,
  /** From the middle of a disc to the holes on one bolt circle. */
  reach: PLACES.equalReaches,
} as const;

/** The share of an outline's width by which distances in it may differ that are meant as equal: by hand they hardly ever are. */
const ABOUT_EQUAL = 0.07;

/** The shorter a distance, the firmer it stays: so what is level with each other does, too. */
export const distanceTrait = (
  weight: number,
  { distance, terms }: Pick<Distance, "distance" | "terms">,
  { at, near }: Drawing,
): Trait => placeTrait(distance < near ? "alignment" : "gap", weight, terms, Math.max(distance, near), at);

/** Distances that are about equal stay so, the firmer the less they differ: what lies midway, or in a row of equal steps. */
export function equalDistanceTraits(distances: readonly Distance[], { at, near }: Drawing): readonly Trait[] {
  const areComparable = (one: Distance, other: Distance): boolean =>
    one.kind === other.kind && one.axis === other.axis && one.base === other.base;
  return groupAlike(distances, areComparable).flatMap((group) => {
    const byLength = group.toSorted((one, other) => one.distance - other.distance);
    return byLength.flatMap(({ kind, width, distance, terms }, i) => {
      // Each is held to the next shorter one, and the shortest to the longest, so that none hangs on a single other.
      const former = byLength.at(i - 1);
      if (!former) return [];
      const likeness = 1 - Math.abs(distance - former.distance) / (ABOUT_EQUAL * width);
      const difference = joinTerms([...terms, ...former.terms.map(([place, factor]): Term => [place, -factor])]);
      if (likeness <= 0 || difference.length === 0 || difference.length > MOST_TERMS) return [];
      return placeTrait("alike", WEIGHTS[kind] * likeness, difference, Math.max(distance, near), at);
    });
  });
}
