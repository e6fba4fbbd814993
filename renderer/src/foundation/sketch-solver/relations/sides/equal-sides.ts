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
  readonly way: Vec2;
  readonly next: Vec2;
}

// Shares by which a side may differ, as 3 from 4 is no longer the same, and both it and the next one together.
const SAME_LENGTH = 0.24;
const SAME_WITH_NEXT = 0.07;

/**
 * Sides of a shape that repeat together with the next one are meant as equal, as in stairs, teeth and fins, and stay so: the
 * more there are of them, the less it is by chance. Slanting ones hardly ever are as long as each other by chance.
 */
export function equalSideTraits({ at, geometry, lines, near, placeOf }: Drawing, facings: Facings): readonly Trait[] {
  const ends = lines.flatMap((side) => {
    const [a, b] = [geometry.position(side.a), geometry.position(side.b)];
    const both = [
      { side, way: sub2(b, a), place: placeOf(side.a) },
      { side, way: sub2(a, b), place: placeOf(side.b) },
    ];
    return side.isHelper ? [] : both;
  });
  const corners = groupBy(ends, ({ place }) => place);
  const legs = ends.map(({ side, way, place }): Leg => {
    const next = corners.get(place)?.find((other) => other.side !== side)?.way ?? [0, 0];
    // Fins on the left are like those on the right: a level or upright side is turned so that it faces the same way.
    const isTurned = (axis: "x" | "y", width: number): boolean =>
      Math.abs(width) < near ? facings[axis].get(place) === "below" : width < 0;
    const [turnsX, turnsY] = [isTurned("x", way[0]), isTurned("y", way[1])];
    const mirrored = ([x, y]: Vec2): Vec2 => [turnsX ? -x : x, turnsY ? -y : y];
    return { side, way: mirrored(way), next: mirrored(next) };
  });
  return groupAlike(legs, areEqual).flatMap((family) =>
    family.slice(1).flatMap(({ side, way }, i) => {
      const twin = family[i]?.side ?? side;
      const weight = side.isLevelOrUpright ? PLACES.equalSides * (family.length - 1) : PLACES.equalSlants;
      return AXES.flatMap((axis) => {
        const widthOf = ({ a, b }: DrawnLine): number => at(b[axis]) - at(a[axis]);
        if (Math.min(Math.abs(widthOf(side)), Math.abs(widthOf(twin))) < near) return [];
        const times = widthOf(side) / widthOf(twin);
        const terms = [...stepBetween(side.a[axis], side.b[axis]), ...stepBetween(twin.a[axis], twin.b[axis], -times)];
        return placeTrait("alike", weight, joinTerms(terms), length2(way), at);
      });
    }),
  );

  function areEqual(one: Leg, other: Leg): boolean {
    if (one.side.shape !== other.side.shape) return false;
    const [length, apart] = [length2(one.way), dist2(one.way, other.way)];
    if (!one.side.isLevelOrUpright) return apart < near;
    const areAlike = apart + dist2(one.next, other.next) < SAME_WITH_NEXT * (length + length2(one.next));
    return areAlike && apart < SAME_LENGTH * length;
  }
}
