import { dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { nearestSide, seenSides, type Sight } from "../../drawing/nearest-side.ts";
import { SIDES, sidesOf, spotTerms, WAYS, widthOf, type Outline, type Spot } from "../../drawing/outline.ts";
import { felt, type Term } from "../../drawing/terms.ts";
import { leastTrait, SHORT, shortageTrait } from "../../least-change/prices.ts";
import type { Measure, Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance, placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./contents.ts";
import { equalRoomTraits, type Room } from "./equal-rooms.ts";

/** The share of a distance that is left while others can give way. */
const ROOM_LEFT = 0.5;
/** The share of its width up to which what is left on both sides of a window together are thin walls. */
const THIN = 0.5;
/** Radians, or nearly so, as by hand: holes and slots keep their size. */
const HALF_TURN = 3;

/** How far it is from each shape to what stands around it. */
export function roomTraits({ drawing, layout, all, free, bases, areAsked }: Contents): readonly Trait[] {
  const { at, near } = drawing;
  const { frameOf, round } = layout;
  const holes = new Set(round.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : [])));
  const rooms: Room[] = [];
  const traits = all.flatMap((outline) => {
    const { shape, curves } = outline;
    const base = bases.get(outline) ?? frameOf(outline);
    const isFree = free.has(outline);
    const isWindow = !holes.has(shape);
    return WAYS.flatMap(([axis, along]) => {
      const sights = SIDES.slice(2 * axis, 2 * axis + 2).flatMap((ahead) => sightFrom(outline, base, ahead) ?? []);
      const width = widthOf(outline, axis);
      const left = sights.reduce((sum, { distance }) => sum + distance, 0);
      const isThin = isWindow && sights.length === 2 && left < THIN * width;
      const firmness = (isThin ? SHARES.thinWall : 1) * (areAsked(shape, shape) ? SHARES.sent : 1);
      const [low, high] = isWindow ? sidesOf(outline, axis) : [];
      if (base && isFree && low && high) {
        const terms = [...spotTerms(high, along), ...spotTerms(low, along, -1)];
        rooms.push({ kind: "width", axis, base, curves: curves.length, length: width, terms });
      }
      return sights.flatMap((sight) => {
        const weight = PLACES.room * firmness;
        const room = felt(sight.room);
        const atLeast = (price: number, share: number, sizes: readonly Term[]): Trait =>
          leastTrait("gap", weight * price, share, sight.distance, room, sizes, at);
        const least = sight.slant
          ? besideSlant(weight, sight.from, sight.slant)
          : atLeast(ROOM.aroundHole, SHORT, sight.sizes);
        // Beside a slanting side, a wall keeps its thickness by itself.
        const isPlaced = !isFree || (isWindow && sight.slant !== undefined);
        if (!isPlaced && base && sight.shape === base.shape && sight.isEven && !areAsked(shape, base.shape))
          rooms.push({
            kind: "wall",
            axis,
            base,
            curves: sight.slant ? 1 : 0,
            length: sight.distance,
            terms: sight.room,
          });
        // What has its place elsewhere, or only touches its base, keeps off.
        if (isPlaced || frameOf(outline) !== base) return [least];
        return [
          placeTrait("gap", weight, felt(sight.terms), Math.max(sight.distance, near), at),
          least,
          atLeast(ROOM.halfAroundHole, ROOM_LEFT, []),
        ];
      });
    });
  });
  return [...traits, ...equalRoomTraits(rooms, drawing)];

  /** Straight across, as the side may turn. */
  function besideSlant(weight: number, { point, radius }: Spot, side: SolverLine): Trait {
    const { unknowns, drawn, measure } = lineDistance([point], side, at);
    const size = radius === undefined ? 0 : at(radius);
    const room: Measure = (valueOf, slopes) => measure(valueOf, slopes) - size;
    return shortageTrait("gap", weight * ROOM.aroundHole, unknowns, drawn - size, room);
  }

  /** The nearest on one side, from its outermost places there. */
  function sightFrom({ shape, spots }: Outline, base: Outline | undefined, ahead: Vec2): Sight | undefined {
    const seen = seenSides(layout, (other) => other !== shape && (base !== undefined || !holes.has(other)));
    const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
    return (
      spots
        .filter(({ place }) => dot2(place, ahead) > farthest - near)
        .flatMap((spot) => nearestSide(seen, at, spot, ahead, spot.isCircle === true || base !== undefined) ?? [])
        // Where a belt touches its wheel, there is no gap to keep.
        .filter(({ distance }) => distance > near)
        .toSorted((one, other) => one.distance - other.distance)[0]
    );
  }
}
