import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import { widthOf, type Axis, type Outline } from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** Along an axis, of what lies in an outline or stands on it. */
export interface Distance {
  readonly kind: keyof typeof WEIGHTS;
  readonly axis: Axis;
  readonly base: Outline;
  readonly length: number;
  readonly terms: readonly Term[];
  /** Only distances of one form are compared: a square window is no twin of a triangular one. */
  readonly form: number;
}

const WEIGHTS = {
  /** From the outline to what lies in it. */
  margin: PLACES.equalMargins,
  /** From one to the next. */
  step: PLACES.equalSteps,
  /** Of windows and pockets. */
  width: PLACES.twinWindows,
} as const;

/** The share of an outline's width by which distances in it may differ that are meant as equal: by hand they hardly ever are. */
const ABOUT_EQUAL = 0.07;

/** Distances that are about equal stay so, the firmer the less they differ: what lies midway, or in a row of equal steps. */
export function equalDistanceTraits(distances: readonly Distance[], { at, near }: Drawing): readonly Trait[] {
  const areComparable = (one: Distance, other: Distance): boolean =>
    (["kind", "axis", "base", "form"] as const).every((part) => one[part] === other[part]);
  return groupAlike(distances, areComparable).flatMap((group) => {
    const byLength = group.toSorted((one, other) => one.length - other.length);
    return byLength.flatMap((distance, i) => {
      // Each is held to the next shorter one, and the shortest to the longest, so that none hangs on a single other.
      const { length, terms } = byLength.at(i - 1) ?? distance;
      const { kind, base, axis } = distance;
      const likeness = 1 - Math.abs(distance.length - length) / (ABOUT_EQUAL * widthOf(base, axis));
      const difference = joinTerms([...distance.terms, ...terms.map(([place, factor]): Term => [place, -factor])]);
      if (likeness <= 0 || difference.length === 0 || difference.length > MOST_TERMS) return [];
      return placeTrait("alike", WEIGHTS[kind] * likeness, difference, Math.max(distance.length, near), at);
    });
  });
}
