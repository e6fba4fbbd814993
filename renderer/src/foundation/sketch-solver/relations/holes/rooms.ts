import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import { nearestSide, seenSides, type SeenSides, type Sight } from "../../drawing/nearest-side.ts";
import { WAYS, widthOf, type Axis, type Outline } from "../../drawing/outline.ts";
import { nonZero } from "../../drawing/terms.ts";
import { leastTrait, SHORT } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../../least-change/weights.ts";

import { distanceTrait, equalDistanceTraits, type Distance } from "./distances.ts";
import type { SpacedOutlines } from "./spaced-outlines.ts";

/** What lies between an outline and the next side of another, such as between a hole and the edge of its plate. */
interface Room extends Sight {
  readonly outline: Outline;
  readonly axis: Axis;
}

/** The share of a room that is left while others can give way. */
const ROOM_LEFT = 0.5;
/** The share of a window's width up to which there is a thin wall beside it. */
const THIN = 0.25;

/**
 * All outlines keep off what is next to them. Those that have no other place, as a hole in a disc has, also keep their
 * distance from it, and stay in the middle.
 */
export function roomTraits(spaced: SpacedOutlines): readonly Trait[] {
  const { drawing, free } = spaced;
  const { at } = drawing;
  const rooms = roomsAround(spaced);
  const kept = rooms.filter(({ outline }) => free.includes(outline));
  return [
    ...rooms.map((room) => leastTrait(weightOf(room, spaced) * ROOM.aroundHole, SHORT, room, at)),
    ...kept.flatMap((room) => {
      const weight = weightOf(room, spaced);
      // Only places count here, no sizes: a hole that grows may take more than half of its room.
      const { distance, terms } = room;
      const half = leastTrait(weight * ROOM.halfAroundHole, ROOM_LEFT, { distance, terms }, at);
      return [half, distanceTrait(weight, room, drawing)];
    }),
    ...equalDistanceTraits(
      kept.flatMap((room) => marginOf(room, spaced)),
      drawing,
    ),
  ];
}

/** To the right and left of each outline, above and below it. */
function roomsAround({ drawing, layout, all, round }: SpacedOutlines): readonly Room[] {
  return all.flatMap((outline) => {
    // What stands on its own beside a wheel or a head may come close to that.
    const isAlone = layout.baseOf(outline) === undefined;
    const seen = seenSides(layout, (shape) => shape !== outline.shape && !(isAlone && round.has(shape)));
    return WAYS.flatMap(([axis, along]) =>
      [along, scale2(along, -1)]
        .flatMap((ahead) => nextAhead(drawing, seen, outline, ahead) ?? [])
        .map(({ shape, distance, terms, sizes }) => ({ outline, axis, shape, distance, terms: nonZero(terms), sizes })),
    );
  });
}

/** The nearest side that the outermost places of an outline meet. */
function nextAhead({ at, near }: Drawing, seen: SeenSides, { spots }: Outline, ahead: Vec2): Sight | undefined {
  const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
  const [nearest] = spots
    .filter(({ place }) => dot2(place, ahead) > farthest - near)
    .flatMap((spot) => nearestSide(seen, at, spot, ahead, true) ?? [])
    // Where a belt touches its wheel, there is no room to keep.
    .filter(({ distance }) => distance > near)
    .toSorted((one, other) => one.distance - other.distance);
  return nearest;
}

function weightOf({ outline, axis, distance }: Room, { drawing, round }: SpacedOutlines): number {
  const isThin = !round.has(outline.shape) && distance < THIN * widthOf(outline, axis);
  const isSent = drawing.moves.some(({ shapes }) => shapes.has(outline.shape));
  return PLACES.room * (isThin ? SHARES.thinWall : 1) * (isSent ? SHARES.sent : 1);
}

/** From the outline in which it lies, and between windows: walls in a tray are as thick as its rim. */
function marginOf(room: Room, { layout, round }: SpacedOutlines): readonly Distance[] {
  const { outline, axis, shape, distance, terms } = room;
  const base = layout.baseOf(outline);
  const isBetweenWindows = !round.has(outline.shape) && !round.has(shape);
  if (!base || !(shape === base.shape || isBetweenWindows)) return [];
  return [{ kind: "margin", axis, base, width: widthOf(base, axis), distance, terms }];
}
