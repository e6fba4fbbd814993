import { dist2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { outermostSpots, type Outline } from "../drawing/outlines.ts";
import { WAYS, widthOf } from "../drawing/places.ts";
import { distanceBetween, rimSpot } from "../drawing/spot.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES } from "../least-change/weights.ts";

import type { Distance } from "./distances.ts";

/** What lies in an outline or stands on it goes along with the nearest corner of that, or of the rim of a disc. */
export const nearCornerTraits = ({ arcs, near, at }: Drawing, contents: readonly Outline[]): readonly Trait[] =>
  contents.flatMap(({ middle, box, frame, base }) => {
    if (!base) return [];
    const disc = arcs.find(({ isCircle, shape }) => isCircle && shape === base.shape);
    const [corner] = disc
      ? [rimSpot(disc, normalize2(sub2(middle.place, [at(disc.center.x), at(disc.center.y)])), at)]
      : base.spots.toSorted((one, other) => dist2(one.place, middle.place) - dist2(other.place, middle.place));
    if (!corner) return [];
    return WAYS.map(([axis, along]) => {
      // What stands on a side goes along the firmer the smaller it is.
      const width = Math.max(widthOf(frame?.box ?? box, axis), near);
      return keep("point", PLACES.nearCorner, distanceBetween(corner, middle, along, at), width);
    });
  });

/** From each middle to the next one in the same outline, from left to right and from below. */
export const stepsBetween = ({ at }: Drawing, contents: readonly Outline[]): readonly Distance[] =>
  [...groupBy(contents, ({ base }) => base)].flatMap(([base, neighbours]) =>
    WAYS.flatMap(([axis, along]) => {
      const inOrder = neighbours.toSorted((one, other) => one.middle.place[axis] - other.middle.place[axis]);
      return inOrder.slice(1).flatMap((outline, i): readonly Distance[] => {
        const former = inOrder[i];
        return base && former
          ? [{ axis, base, distance: distanceBetween(former.middle, outline.middle, along, at) }]
          : [];
      });
    }),
  );

export const widthsOf = ({ at }: Drawing, { spots, base }: Outline): readonly Distance[] =>
  WAYS.flatMap(([axis, along]) => {
    const [low, high] = outermostSpots(spots, axis);
    return low && high ? [{ axis, base, distance: distanceBetween(low, high, along, at) }] : [];
  });
