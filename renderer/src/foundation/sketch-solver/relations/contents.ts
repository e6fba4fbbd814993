import { dist2, normalize2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { sumMeasured, type Term } from "../drawing/measures.ts";
import { outermostSpots, type Outline } from "../drawing/outlines.ts";
import { middleOf, WAYS, widthOf } from "../drawing/places.ts";
import { cornerSpot, rimSpot } from "../drawing/spot.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES } from "../least-change/weights.ts";

import { beginnings } from "./corners.ts";
import type { Distance } from "./distances.ts";

/** What lies in an outline or stands on it goes along with the nearest corner of that. */
export function nearCornerTraits(drawing: Drawing, contents: readonly Outline[]): readonly Trait[] {
  const { geometry, near, at } = drawing;
  const begun = beginnings(drawing);
  return contents.flatMap(({ shape, box, frame, base }) => {
    const first = geometry.point(begun.get(shape));
    if (!first || !base) return [];
    const place = geometry.position(first);
    const disc = drawing.arcs.find(({ isCircle, shape: other }) => isCircle && other === base.shape);
    const [corner] = disc
      ? [rimSpot(disc, normalize2(sub2(place, geometry.position(disc.center))), at)]
      : base.spots.toSorted((one, other) => dist2(one.place, place) - dist2(other.place, place));
    if (!corner) return [];
    return WAYS.map(([axis, along]) => {
      const terms = [...cornerSpot(first, place).along(along), ...corner.along(scale2(along, -1))];
      // What stands on a side goes along the firmer the smaller it is.
      const width = Math.max(widthOf(frame?.box ?? box, axis), near);
      return keep("point", PLACES.nearCorner, sumMeasured(terms, at), width);
    });
  });
}

/** From each middle to the next one in the same outline, from left to right and from below. */
export const stepsBetween = ({ at }: Drawing, contents: readonly Outline[]): readonly Distance[] =>
  [...groupBy(contents, ({ base }) => base)].flatMap(([base, neighbours]) =>
    WAYS.flatMap(([axis, along]) => {
      const inOrder = neighbours.toSorted((one, other) => middleOf(one.box, axis) - middleOf(other.box, axis));
      const middleTerms = (outline: Outline, times: number): readonly Term[] =>
        outermostSpots(outline, axis).flatMap((spot) => spot.along(scale2(along, times / 2)));
      return inOrder.flatMap((outline, i): readonly Distance[] => {
        const former = inOrder[i - 1];
        if (!base || !former) return [];
        const terms = [...middleTerms(outline, 1), ...middleTerms(former, -1)];
        const step = middleOf(outline.box, axis) - middleOf(former.box, axis);
        return [{ axis, base, distance: sumMeasured(terms, at, step) }];
      });
    }),
  );

export const widthsOf = ({ at }: Drawing, outline: Outline): readonly Distance[] =>
  WAYS.map(([axis, along]) => ({
    axis,
    base: outline.base,
    distance: sumMeasured(
      outermostSpots(outline, axis).flatMap((spot, i) => spot.along(scale2(along, i === 0 ? -1 : 1))),
      at,
    ),
  }));
