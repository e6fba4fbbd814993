import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { nearestSide, seenSides, type Sight } from "../../drawing/nearest-side.ts";
import { outermostSpots, spotTerms, WAYS, widthOf, type Axis, type Outline } from "../../drawing/outline.ts";
import { nonZero } from "../../drawing/terms.ts";
import { leastTrait, SHORT } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../../least-change/weights.ts";

import type { Contents } from "./contents.ts";
import { distanceTrait, equalDistanceTraits, type Distance } from "./distances.ts";

/** What lies between an outline and the next side of another, such as between a hole and the edge of its plate. */
interface Room extends Sight {
  readonly outline: Outline;
  readonly axis: Axis;
  readonly weight: number;
}

/** The share of a room that is left while others can give way. */
const ROOM_LEFT = 0.5;
/** The share of a window's width up to which there is a thin wall beside it. */
const THIN = 0.25;
/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;

/**
 * All outlines keep off what is next to them. Those that have no other place, as a hole in a disc has, also keep their
 * distance from it, and stay in the middle.
 */
export function roomTraits({ drawing, layout, all, free }: Contents): readonly Trait[] {
  const { at, near, moves } = drawing;
  const { baseOf, solidArcs } = layout;
  /** Holes, slots and wheels. */
  const round = new Set(solidArcs.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : [])));
  const isRound = ({ shape }: Outline): boolean => round.has(shape);

  const rooms = all.flatMap((outline) =>
    WAYS.flatMap(([axis, along]) => [along, scale2(along, -1)].flatMap((ahead) => roomAhead(outline, axis, ahead))),
  );
  const kept = rooms.filter(({ outline }) => free.has(outline));
  const windows = [...free].filter((outline) => !isRound(outline));
  return [
    ...rooms.map((room) => leastTrait(room.weight * ROOM.aroundHole, SHORT, room, at)),
    ...kept.flatMap(keepDistance),
    ...equalDistanceTraits([...windows.flatMap(widthsOf), ...kept.flatMap(marginOf)], drawing),
  ];

  /** From the outermost places there. */
  function roomAhead(outline: Outline, axis: Axis, ahead: Vec2): readonly Room[] {
    // What stands on its own beside a wheel or a head may come close to that.
    const isAlone = baseOf(outline) === undefined;
    const seen = seenSides(layout, (other) => other !== outline.shape && !(isAlone && round.has(other)));
    const farthest = Math.max(...outline.spots.map(({ place }) => dot2(place, ahead)));
    const [sight] = outline.spots
      .filter(({ place }) => dot2(place, ahead) > farthest - near)
      .flatMap((spot) => nearestSide(seen, at, spot, ahead, true) ?? [])
      // Where a belt touches its wheel, there is no room to keep.
      .filter(({ distance }) => distance > near)
      .toSorted((one, other) => one.distance - other.distance);
    if (!sight) return [];
    const isThin = !isRound(outline) && sight.distance < THIN * widthOf(outline, axis);
    const isSent = moves.some(({ shapes }) => shapes.has(outline.shape));
    const weight = PLACES.room * (isThin ? SHARES.thinWall : 1) * (isSent ? SHARES.sent : 1);
    return [Object.assign({}, sight, { outline, axis, weight, terms: nonZero(sight.terms) })];
  }

  function keepDistance({ weight, distance, terms }: Room): readonly Trait[] {
    const half = leastTrait(weight * ROOM.halfAroundHole, ROOM_LEFT, { distance, terms }, at);
    return [half, distanceTrait(weight, { distance, terms }, drawing)];
  }

  /** From the outline in which it lies, and between windows: walls in a tray are as thick as its rim. */
  function marginOf({ outline, axis, shape, distance, terms }: Room): readonly Distance[] {
    const base = baseOf(outline);
    return base && (shape === base.shape || !(isRound(outline) || round.has(shape)))
      ? [{ kind: "margin", axis, base, width: widthOf(base, axis), distance, terms }]
      : [];
  }

  function widthsOf(outline: Outline): readonly Distance[] {
    const base = baseOf(outline);
    if (!base) return [];
    return WAYS.map(([axis, along]) => {
      const terms = outermostSpots(outline, axis).flatMap((side, i) => spotTerms(side, along, i === 0 ? -1 : 1));
      return { kind: "width", axis, base, width: widthOf(base, axis), distance: widthOf(outline, axis), terms };
    });
  }
}
