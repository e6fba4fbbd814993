import { dist2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { AXES } from "../../drawing/axes.ts";
import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import type { Facings } from "../../drawing/facing.ts";
import { joinTerms, stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** A side as it leaves one of its ends, and the next one there: both mirrored so that it goes to the right or up. */
interface Leg {
  readonly side: DrawnLine;
  readonly length: number;
  readonly way: Vec2;
  readonly next: Vec2;
  readonly isTurned: boolean;
}

// Shares by which a side may differ, as 3 from 4 is no longer the same, and both it and the next one together.
const SAME_LENGTH = 0.24;
const SAME_WITH_NEXT = 0.07;

/**
 * Sides of a shape that repeat together with the next one are meant as equal, as in stairs, teeth and fins, and stay so: the
 * more there are of them, the less it is by chance. Slanting ones hardly ever are as long as each other by chance.
 */
export function equalSideTraits(drawing: Drawing, facings: Facings): readonly Trait[] {
  const { at, geometry, lines, near, placeOf } = drawing;
  const ends = lines.flatMap((side) => {
    const way = sub2(geometry.position(side.b), geometry.position(side.a));
    const both = [
      { side, way, place: placeOf(side.a) },
      { side, way: sub2([0, 0], way), place: placeOf(side.b) },
    ];
    return side.isHelper ? [] : both;
  });
  const corners = groupBy(ends, ({ place }) => place);
  const legs = ends.flatMap(({ side, way, place }): readonly Leg[] => {
    const next = corners.get(place)?.find((other) => other.side !== side)?.way ?? [0, 0];
    // Fins on the left are like those on the right: a level or upright side is turned so that it faces the same way.
    const facesBack = (axis: "x" | "y", width: number): boolean =>
      Math.abs(width) < near && facings[axis].get(place) === "below";
    const [turnsX, turnsY] = [facesBack("x", way[0]), facesBack("y", way[1])];
    const mirrored = ([x, y]: Vec2): Vec2 => [turnsX || way[0] < -near ? -x : x, turnsY || way[1] < -near ? -y : y];
    const isTurned = turnsX || turnsY;
    return [{ side, length: length2(way), way: mirrored(way), next: mirrored(next), isTurned }];
  });
  return groupAlike(legs, areEqual).flatMap((family) =>
    family.slice(1).flatMap((leg, i) => {
      const weight = leg.side.isStraight ? PLACES.equalSides * (family.length - 1) : PLACES.equalSlants;
      const twin = (family[i] ?? leg).side;
      return AXES.flatMap((axis) => {
        const [length, others] = [leg.side, twin].map(({ a, b }) => at(b[axis]) - at(a[axis]));
        if (length === undefined || others === undefined || Math.min(Math.abs(length), Math.abs(others)) < near)
          return [];
        const times = length / others;
        const terms = [
          ...stepBetween(leg.side.a[axis], leg.side.b[axis]),
          ...stepBetween(twin.a[axis], twin.b[axis], -times),
        ];
        return placeTrait("alike", weight, joinTerms(terms), leg.length, at);
      });
    }),
  );

  function areEqual(one: Leg, other: Leg): boolean {
    const longer = Math.max(one.length, other.length);
    const apart = dist2(one.way, other.way);
    if (one.side.shape !== other.side.shape || apart > SAME_LENGTH * longer) return false;
    // What slants or faces the other way is like it only if it is exactly as long.
    if (apart > near && (one.isTurned !== other.isTurned || !one.side.isStraight)) return false;
    if (!one.side.isStraight) return true;
    return apart + dist2(one.next, other.next) < SAME_WITH_NEXT * (longer + length2(one.next));
  }
}
