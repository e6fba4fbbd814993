import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { sumMeasured, together } from "../drawing/measures.ts";
import type { Outline } from "../drawing/outlines.ts";
import { WAYS, widthOf } from "../drawing/places.ts";
import { lookAhead, sidesOf, type Sides, type Sight } from "../drawing/sight.ts";
import { keepSome, SHORT } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../least-change/weights.ts";

import { equalDistance, keepDistance, type Distance } from "./distances.ts";
import type { Equal } from "./equals.ts";

/** The share of a room that is left while others can give way. */
const ROOM_LEFT = 0.5;
/** The share of a window's width up to which there is a thin wall beside it. */
const THIN = 0.25;

/** What lies between an outline and the next side of another, such as between a hole and the edge of its plate. */
export interface Room extends Sight, Distance {
  readonly outline: Outline;
  readonly weight: number;
}

/** To the right and left of an outline, above and below it. */
export function roomsAround(drawing: Drawing, outline: Outline): readonly Room[] {
  const { shape, box, base } = outline;
  // What stands on its own beside a wheel or a head may come close to that.
  const seen = sidesOf(drawing, (other) => other !== shape && !(base === undefined && drawing.round.has(other)));
  return WAYS.flatMap(([axis, along]) =>
    [along, scale2(along, -1)].flatMap((ahead): readonly Room[] => {
      const sight = nextAhead(drawing, seen, outline, ahead);
      if (!sight) return [];
      const isThin = !drawing.round.has(shape) && sight.distance.drawn < THIN * widthOf(box, axis);
      const weight = PLACES.room * (isThin ? SHARES.thinWall : 1) * (drawing.shifted.has(shape) ? SHARES.sent : 1);
      return [{ ...sight, axis, base, outline, weight }];
    }),
  );
}

/** The nearest side that the outermost places of an outline meet. */
function nextAhead({ at, near }: Drawing, seen: Sides, { spots }: Outline, ahead: Vec2): Sight | undefined {
  const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
  const [nearest] = spots
    .filter(({ place }) => dot2(place, ahead) > farthest - near)
    .flatMap((spot) => lookAhead(seen, spot, ahead, at) ?? [])
    // Where a belt touches its wheel, there is no room to keep.
    .filter(({ distance }) => distance.drawn > near)
    .toSorted((one, other) => one.distance.drawn - other.distance.drawn);
  return nearest;
}

/** All outlines keep off what is next to them. */
export const offTrait = ({ outline, weight, distance }: Room, { at, arcs }: Drawing): Trait => {
  const hole = arcs.find(({ shape, isCircle }) => isCircle && shape === outline.shape);
  const left = hole ? together([distance, 1], [sumMeasured([[hole.radius, -1]], at, 0), 1]) : distance;
  return keepSome(weight * ROOM.aroundHole, SHORT, left);
};

/** Those that have no other place, as a hole in a disc has, also keep their distance from it. */
export const roomTraits = (room: Room, drawing: Drawing): readonly Trait[] => [
  keepSome(room.weight * ROOM.halfAroundHole, ROOM_LEFT, room.distance),
  keepDistance(room.weight, room, drawing),
];

/** What lies in the middle of an outline is as far from one side of it as from the other. */
export function equalMargins(room: Room): readonly Equal[] {
  const { base, side } = room;
  return side.shape === base?.shape ? [equalDistance("equalMargins", room)] : [];
}
