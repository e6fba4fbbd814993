import { dist2, length2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import type { Facings } from "../../drawing/facing.ts";
import { joinTerms, stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** A share of the lengths of a side and the next one, by which both together may differ. */
const BY_HAND = 0.07;

/** A side as seen from one of its ends, mirrored so that sides on the left can be compared with those on the right. */
interface Leg {
  readonly side: DrawnLine;
  /** Where it goes from there. */
  readonly way: Vec2;
  /** Where the next side goes from there. */
  readonly next: Vec2;
}

/** Sides of a shape that repeat together with the next one are meant as equal, as in stairs, teeth and fins, and stay so. */
export function equalSideTraits(drawing: Drawing, facings: Facings): readonly Trait[] {
  const equalLegs = groupAlike(legsOf(drawing, facings), (one, other) => areEqual(one, other, drawing));
  return equalLegs.flatMap((legs) => {
    const [{ side }, ...others] = legs;
    // The more there are of them, the less it is by chance.
    const weight = side.isLevelOrUpright ? PLACES.equalSides * others.length : PLACES.equalSlants;
    return others.flatMap((leg, i) => {
      const former = legs[i] ?? leg;
      return keepRatio(leg, former, weight, drawing);
    });
  });
}

function areEqual(one: Leg, other: Leg, { near }: Drawing): boolean {
  if (one.side.shape !== other.side.shape) return false;
  const apart = dist2(one.way, other.way);
  // Slanting ones hardly ever are as long as each other by chance, whatever is next to them.
  if (!one.side.isLevelOrUpright) return apart < near;
  return apart + dist2(one.next, other.next) < BY_HAND * (length2(one.way) + length2(one.next));
}

/** Drawn by hand, they are only about equal: so they keep the ratio of their widths and heights. */
function keepRatio(
  { side, way }: Leg,
  { side: former }: Leg,
  weight: number,
  { at, near, axes }: Drawing,
): readonly Trait[] {
  return axes.flatMap((axis) => {
    const [width, formerWidth] = [side, former].map(({ a, b }) => at(b[axis]) - at(a[axis]));
    if (!width || !formerWidth || Math.min(Math.abs(width), Math.abs(formerWidth)) < near) return [];
    const difference = joinTerms([
      ...stepBetween(side.a[axis], side.b[axis]),
      ...stepBetween(former.a[axis], former.b[axis], -width / formerWidth),
    ]);
    return placeTrait("alike", weight, difference, length2(way), at);
  });
}

/** Each side from both of its ends. */
function legsOf({ geometry, lines, near, placeOf }: Drawing, facings: Facings): readonly Leg[] {
  const ends = lines.flatMap((side) => {
    if (side.isHelper) return [];
    const way = sub2(geometry.position(side.b), geometry.position(side.a));
    return [
      { side, place: placeOf(side.a), way },
      { side, place: placeOf(side.b), way: scale2(way, -1) },
    ];
  });
  const endsAt = groupBy(ends, ({ place }) => place);
  return ends.map(({ side, place, way }) => {
    const next = endsAt.get(place)?.find((other) => other.side !== side)?.way ?? [0, 0];
    // A level or upright side goes neither way along one axis: there its material decides.
    const isTurned = (axis: "x" | "y", width: number): boolean =>
      Math.abs(width) < near ? facings[axis].get(place) === "below" : width < 0;
    return mirroredLeg({ side, way, next }, isTurned("x", way[0]), isTurned("y", way[1]));
  });
}

/**
 * All sides go to the right or up, with the material above them or to their right. So the tops of fins are the same from both
 * ends, and on the lower face of a heat sink as on the upper one. The floors between them aren't: there, the next side goes
 * the other way.
 */
function mirroredLeg({ side, way, next }: Leg, turnsX: boolean, turnsY: boolean): Leg {
  const mirrored = ([x, y]: Vec2): Vec2 => [turnsX ? -x : x, turnsY ? -y : y];
  return { side, way: mirrored(way), next: mirrored(next) };
}
