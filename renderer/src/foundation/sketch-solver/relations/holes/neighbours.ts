import { dist2 } from "#foundation/basics/math/vec2.ts";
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

import { distanceTrait, equalDistanceTraits, type Distance } from "./distances.ts";
import type { SpacedOutlines } from "./spaced-outlines.ts";

/**
 * What lies in an outline goes along with the nearest corner of that, and with the next one on either side: those that are
 * level with each other stay so, and equal steps stay equal.
 */
export function neighbourTraits({ drawing, layout, free }: SpacedOutlines): readonly Trait[] {
  const { at, near, geometry } = drawing;
  const begun = beginnings(drawing);
  const inBases = [...groupBy(free, layout.baseOf)].flatMap(([base, contents]) => (base ? [{ base, contents }] : []));
  const steps = inBases.flatMap(({ base, contents }) => stepsIn(base, contents));
  return [
    ...inBases.flatMap(({ base, contents }) => contents.flatMap((outline) => keepNearCorner(outline, base))),
    ...steps.map((step) => distanceTrait(PLACES.room, step, drawing)),
    ...equalDistanceTraits(
      steps.filter(({ distance }) => distance > near),
      drawing,
    ),
  ];

  function keepNearCorner(outline: Outline, base: Outline): readonly Trait[] {
    const first = geometry.point(begun.get(outline.shape));
    if (!first) return [];
    const place = geometry.position(first);
    const [corner] = base.spots.toSorted((one, other) => dist2(one.place, place) - dist2(other.place, place));
    if (!corner) return [];
    return WAYS.map(([axis, along]) => {
      const terms = [...alongTerms(first, along), ...spotTerms(corner, along, -1)];
      // What stands on a side goes along the firmer the smaller it is.
      const width = Math.max(widthOf(layout.frameOf(outline) ?? outline, axis), near);
      return placeTrait("point", PLACES.nearCorner, terms, width, at);
    });
  }
}

/** From each middle to the next one, from left to right and from below. */
const stepsIn = (base: Outline, contents: readonly Outline[]): readonly Distance[] =>
  WAYS.flatMap(([axis]) => {
    const inOrder = contents.toSorted((one, other) => middleOf(one, axis) - middleOf(other, axis));
    return inOrder.flatMap((outline, i): readonly Distance[] => {
      const former = inOrder[i - 1];
      if (!former) return [];
      const distance = middleOf(outline, axis) - middleOf(former, axis);
      const terms = joinTerms([...middleTerms(outline, axis, 1), ...middleTerms(former, axis, -1)]);
      return terms.length > 0 ? [{ kind: "step", axis, base, width: widthOf(base, axis), distance, terms }] : [];
    });
  });

/** The middle of a patterned row moves half as far as its last copy does. */
const middleTerms = (outline: Outline, axis: Axis, times: number): readonly Term[] =>
  outermostSpots(outline, axis).flatMap(({ point, copy = point }) => alongTerms(copy, WAYS[axis][1], times / 2));
