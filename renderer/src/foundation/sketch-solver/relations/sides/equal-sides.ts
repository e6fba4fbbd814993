import { cross2, dist2, dot2, length2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";

import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import { joinTerms, stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** A share of the lengths of a side and the next one, by which both together may differ. */
const BY_HAND = 0.07;

/** A side as seen from one of its ends. */
interface Leg {
  readonly side: DrawnLine;
  readonly widthAndHeight: Vec2;
  /** How far the next side goes along this one, and to its left on the way round: so fins differ from the gaps between them. */
  readonly next: Vec2;
}

/** Sides of a shape that repeat together with the next one are meant as equal, as in stairs, teeth and fins, and stay so. */
export const equalSideTraits = (drawing: Drawing): readonly Trait[] =>
  groupAlike(legsOf(drawing), (one, other) => areEqual(one, other, drawing)).flatMap((legs) => {
    // The more legs are alike, the less it is by chance. The top of a tooth counts twice, as it is alike from both ends.
    const weight = legs[0].side.isLevelOrUpright ? PLACES.equalSides * (legs.length - 1) : PLACES.equalSlants;
    const sides = [...new Set(legs.map(({ side }) => side))];
    return sides.flatMap((side, i) => {
      const former = sides[i - 1];
      return former ? keepRatio(side, former, weight, drawing) : [];
    });
  });

function areEqual(one: Leg, other: Leg, { near }: Drawing): boolean {
  if (one.side.shape !== other.side.shape) return false;
  const apart = dist2(one.widthAndHeight, other.widthAndHeight);
  // Slanting ones hardly ever are as long as each other by chance, whatever is next to them.
  if (!one.side.isLevelOrUpright) return apart < near;
  return apart + dist2(one.next, other.next) < BY_HAND * (length2(one.widthAndHeight) + length2(one.next));
}

/** Drawn by hand, they are only about equal: so they keep the ratio of their widths and heights. */
const keepRatio = (side: DrawnLine, former: DrawnLine, weight: number, { at, near, axes }: Drawing): readonly Trait[] =>
  axes.flatMap((axis) => {
    const [width = 0, formerWidth = 0] = [side, former].map(({ a, b }) => at(b[axis]) - at(a[axis]));
    if (Math.min(Math.abs(width), Math.abs(formerWidth)) < near) return [];
    const difference = joinTerms([
      ...stepBetween(side.a[axis], side.b[axis]),
      ...stepBetween(former.a[axis], former.b[axis], -width / formerWidth),
    ]);
    return placeTrait("alike", weight, difference, Math.abs(width), at);
  });

/** Each side from both of its ends. */
function legsOf({ sketch, geometry, lines, placeOf }: Drawing): readonly Leg[] {
  const sides = lines.filter(({ isHelper }) => !isHelper);
  const backward = drawnBackward(sides, sketch);
  const ends = sides.flatMap((side) => {
    const [from, to] = backward.has(side.id) ? [side.b, side.a] : [side.a, side.b];
    const way = sub2(geometry.position(to), geometry.position(from));
    return [
      { side, place: placeOf(from), way, left: 1 },
      { side, place: placeOf(to), way: scale2(way, -1), left: -1 },
    ];
  });
  const endsAt = groupBy(ends, ({ place }) => place);
  return ends.map(({ side, place, way, left }) => {
    const next = endsAt.get(place)?.find((other) => other.side !== side)?.way ?? [0, 0];
    const [x, y] = way;
    const length = length2(way) || 1;
    return {
      side,
      widthAndHeight: [Math.abs(x), Math.abs(y)],
      next: [dot2(way, next) / length, (left * cross2(way, next)) / length],
    };
  });
}

/** Those that run the other way round than the first one of their shape, as mirrored ones do. */
function drawnBackward(sides: readonly DrawnLine[], sketch: Sketch): ReadonlySet<string> {
  const firstSides = [...groupBy(sides, ({ shape }) => shape).values()].flatMap(([first]) => first ?? []);
  const links = firstSides.flatMap(({ id }) => sketchCurveChain(sketch, id));
  return new Set(links.flatMap(({ id, reversed }) => (reversed ? id : [])));
}
