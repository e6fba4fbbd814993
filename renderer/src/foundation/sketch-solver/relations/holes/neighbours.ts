import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import {
  alongTerms,
  gapAlong,
  sidesOf,
  WAYS,
  widthOf,
  type Axis,
  type Outline,
  type Spot,
} from "../../drawing/outline.ts";
import { joinTerms } from "../../drawing/terms.ts";
import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./place-in-outline.ts";
import { CLOSE_BY } from "./room-around.ts";
import { windowsOf } from "./windows.ts";

// Up to so many times their width, what is between two windows is a bar; holes of one pattern keep their distance from
// further away.
const BAR = 0.6;
const IN_A_ROW = 2.5;
/** Up to so many times the way to the nearest, others count as near, too: a row goes on past a wider gap. */
const AS_NEAR = 2;

type Way = readonly (readonly [spot: Spot, share: number])[];

/** Of outlines in one frame: what lies close together stays as it lies, as each goes along with the nearest others. */
export function neighbourTraits({ drawing, layout, free, goesFar }: Contents): readonly Trait[] {
  const { at, size, near } = drawing;
  const isWindow = windowsOf(drawing, layout);
  return [...groupBy(free, layout.frameOf)].flatMap(([frame, inside]) => (frame ? keepTogether(inside) : []));

  function keepTogether(inside: readonly Outline[]): readonly Trait[] {
    const pairs = inside.flatMap((one, i) =>
      inside.slice(0, i).map((other) => ({ one, other, apart: distanceBetween(one, other) })),
    );
    const nearest = new Map<Outline, number>();
    for (const { one, other, apart } of pairs)
      for (const outline of [one, other]) nearest.set(outline, Math.min(apart, nearest.get(outline) ?? Infinity));
    return pairs.flatMap(({ one, other, apart }) => {
      const both = [one, other];
      const isNear = both.some((outline) => apart < (nearest.get(outline) ?? 0) * AS_NEAR + near);
      if (!isNear || both.some(({ shape }) => goesFar(shape))) return [];
      const farthest = both.every(isCircle) ? IN_A_ROW : both.every(isWindow) ? BAR : 0;
      return WAYS.flatMap(([axis, along]) => {
        const terms = joinTerms(
          wayBetween(one, other, axis).flatMap(([spot, share]) => alongTerms(spot.point, along, share)),
        );
        if (terms.length === 0 || terms.length > MOST_TERMS) return [];
        const isWall = isBar(one, other, axis, farthest, near);
        const weight = isWall ? PLACES.bar : PLACES.toNeighbour;
        return [placeTrait("gap", weight, terms, Math.max(apart, size * CLOSE_BY), at)];
      });
    });
  }
}

/** Between two that are as long as each other. */
function isBar(one: Outline, other: Outline, axis: Axis, most: number, near: number): boolean {
  const across = axis === 0 ? 1 : 0;
  const apart = gapAlong(one.box, other.box, axis);
  const isAlong = Math.abs(widthOf(one, across) - widthOf(other, across)) < near;
  return isAlong && apart > 0 && apart < most * Math.min(widthOf(one, axis), widthOf(other, axis));
}

const distanceBetween = (one: Outline, other: Outline): number =>
  Math.hypot(...WAYS.map(([axis]) => Math.max(gapAlong(one.box, other.box, axis), 0)));

const isCircle = ({ spots }: Outline): boolean => spots.some((spot) => spot.isCircle);

/** Along an axis, between sides that face each other, or else between the middles. */
function wayBetween(one: Outline, other: Outline, axis: Axis): Way {
  const [[low, high], [otherLow, otherHigh]] = [sidesOf(one, axis), sidesOf(other, axis)];
  if (!low || !high || !otherLow || !otherHigh) return [];
  const stepUp = (from: Spot, to: Spot): number => to.place[axis] - from.place[axis];
  if (stepUp(high, otherLow) > 0) return wayFrom(high, otherLow);
  if (stepUp(otherHigh, low) > 0) return wayFrom(otherHigh, low);
  return [...wayFrom(low, otherLow, 0.5), ...wayFrom(high, otherHigh, 0.5)];
}

const wayFrom = (from: Spot, to: Spot, share = 1): Way => [
  [from, -share],
  [to, share],
];
