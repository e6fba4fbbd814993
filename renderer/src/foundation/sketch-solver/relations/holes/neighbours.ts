import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import {
  alongTerms,
  middleOf,
  outermostSpots,
  spotTerms,
  WAYS,
  widthOf,
  type Axis,
  type Outline,
} from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { beginnings } from "../outlines/places.ts";
import { placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./contents.ts";
import { distanceTrait, equalDistanceTraits, type Distance } from "./distances.ts";

/** Each goes along with so many others. */
const NEAREST = 2;

/**
 * What lies in an outline goes along with the nearest corner of that, and with the others nearest to it: those that are
 * level with each other stay so, and equal steps stay equal.
 */
export function neighbourTraits({ drawing, layout, free }: Contents): readonly Trait[] {
  const { at, near, geometry } = drawing;
  const begun = beginnings(drawing);
  const inBases = [...groupBy(free, layout.baseOf)].flatMap(([base, contents]) =>
    base ? contents.map((outline) => ({ outline, base, contents })) : [],
  );
  const steps = inBases.flatMap(({ outline, base, contents }) => stepsFrom(outline, base, contents));
  return [
    ...inBases.flatMap(({ outline, base }) => keepNearCorner(outline, base)),
    ...steps.map((step) => distanceTrait(PLACES.room, step, drawing)),
    ...equalDistanceTraits(
      steps.filter(({ distance }) => distance > near),
      drawing,
    ),
  ];

  function keepNearCorner(outline: Outline, base: Outline): readonly Trait[] {
    const first = geometry.point(begun.get(outline.shape));
    const [corner] = first ? nearestTo(geometry.position(first), base.spots, ({ place }) => place) : [];
    if (!first || !corner) return [];
    return WAYS.map(([axis, along]) => {
      const terms = [...alongTerms(first, along), ...spotTerms(corner, along, -1)];
      // What stands on a side goes along the firmer the smaller it is.
      const width = Math.max(widthOf(layout.frameOf(outline) ?? outline, axis), near);
      return placeTrait("point", PLACES.symmetry, terms, width, at);
    });
  }
}

/** From the middle of an outline to those of the nearest others, along both axes. */
function stepsFrom(outline: Outline, base: Outline, contents: readonly Outline[]): readonly Distance[] {
  const others = contents.filter((other) => other !== outline);
  const nearest = nearestTo(middle(outline), others, middle).slice(0, NEAREST);
  return nearest.flatMap((other) =>
    WAYS.flatMap(([axis]) => {
      const step = middleOf(other, axis) - middleOf(outline, axis);
      const ahead = step < 0 ? -1 : 1;
      const terms = joinTerms([...middleTerms(other, axis, ahead), ...middleTerms(outline, axis, -ahead)]);
      return terms.length > 0
        ? [{ kind: "step", axis, base, width: widthOf(base, axis), distance: Math.abs(step), terms }]
        : [];
    }),
  );
}

const nearestTo = <Item>(place: Vec2, items: readonly Item[], placeOf: (item: Item) => Vec2): readonly Item[] =>
  items.toSorted((one, other) => dist2(placeOf(one), place) - dist2(placeOf(other), place));

const middle = (outline: Outline): Vec2 => [middleOf(outline, 0), middleOf(outline, 1)];

/** The middle of a patterned row moves half as far as its last copy does. */
const middleTerms = (outline: Outline, axis: Axis, times: number): readonly Term[] =>
  outermostSpots(outline, axis).flatMap(({ point, copy = point }) => alongTerms(copy, WAYS[axis][1], times / 2));
