import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { nearestSide, seenSides, type Sight } from "../../drawing/nearest-side.ts";
import { outermostSpots, spotTerms, WAYS, widthOf, type Axis, type Outline } from "../../drawing/outline.ts";
import { nonZero } from "../../drawing/terms.ts";
import { leastTrait, SHORT, shortTrait } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance, plus } from "../measures.ts";
import { placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./contents.ts";
import { equalDistanceTraits, type Distance } from "./equal-distances.ts";

/** What lies between an outline and the next side of another, such as between a hole and the edge of its plate. */
interface Room extends Sight {
  readonly outline: Outline;
  readonly axis: Axis;
  readonly weight: number;
}

/** The share of a room that is left while others can give way. */
const ROOM_LEFT = 0.5;
/** The share of an outline's width up to which the rooms on both sides of it together are thin walls. */
const THIN = 0.5;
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

  const rooms = all.flatMap((outline) => WAYS.flatMap(([axis, along]) => roomsBeside(outline, axis, along)));
  // Between a window and a slanting side, there is a wall that keeps its thickness by itself.
  const kept = rooms.filter(({ outline, slant }) => free.has(outline) && (!slant || isRound(outline)));
  const windows = [...free].filter((outline) => !isRound(outline));
  return [
    ...rooms.map(keepOff),
    ...kept.flatMap(keepDistance),
    ...equalDistanceTraits([...windows.flatMap(widthsOf), ...kept.flatMap(marginOf)], drawing),
  ];

  function roomsBeside(outline: Outline, axis: Axis, along: Vec2): readonly Room[] {
    const sights = [along, scale2(along, -1)].flatMap((ahead) => sightFrom(outline, ahead) ?? []);
    const left = sights.reduce((sum, { distance }) => sum + distance, 0);
    const isThin = !isRound(outline) && left < THIN * widthOf(outline, axis);
    const isSent = moves.some(({ shapes }) => shapes.has(outline.shape));
    const weight = PLACES.room * (isThin ? SHARES.thinWall : 1) * (isSent ? SHARES.sent : 1);
    return sights.map((sight) => Object.assign({}, sight, { terms: nonZero(sight.terms), outline, axis, weight }));
  }

  /** The nearest side ahead, from the outermost places there. */
  function sightFrom(outline: Outline, ahead: Vec2): Sight | undefined {
    const { shape, spots } = outline;
    // What stands on its own beside a wheel or a head may come close to that.
    const isAlone = baseOf(outline) === undefined;
    const seen = seenSides(layout, (other) => other !== shape && !(isAlone && round.has(other)));
    const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
    return (
      spots
        .filter(({ place }) => dot2(place, ahead) > farthest - near)
        .flatMap((spot) => nearestSide(seen, at, spot, ahead, true) ?? [])
        // Where a belt touches its wheel, there is no room to keep.
        .filter(({ distance }) => distance > near)
        .toSorted((one, other) => one.distance - other.distance)[0]
    );
  }

  function keepOff(room: Room): Trait {
    const price = room.weight * ROOM.aroundHole;
    return room.slant ? keepOffSlant(price, room.from, room.slant) : leastTrait(price, SHORT, room, at);
  }

  /** Straight across, as the side may turn. */
  function keepOffSlant(price: number, { point, radius }: Sight["from"], side: SolverLine): Trait {
    const size = radius === undefined ? 0 : at(radius);
    return shortTrait("gap", price, plus(lineDistance([point], side, at), -size));
  }

  function keepDistance({ weight, distance, terms }: Room): readonly Trait[] {
    return [
      leastTrait(weight * ROOM.halfAroundHole, ROOM_LEFT, { distance, terms }, at),
      placeTrait("gap", weight, terms, distance, at),
    ];
  }

  /** From the outline in which it lies. */
  function marginOf({ outline, axis, shape, distance, terms, isSteady, slant }: Room): readonly Distance[] {
    const base = baseOf(outline);
    // A distance that is typed changes alone.
    const isTyped = moves.some(({ shapes }) => shapes.has(outline.shape) && shapes.has(shape));
    if (!base || shape !== base.shape || !isSteady || isTyped) return [];
    return [{ kind: "margin", axis, base, form: slant ? 1 : 0, length: distance, terms }];
  }

  function widthsOf(outline: Outline): readonly Distance[] {
    const base = baseOf(outline);
    if (!base) return [];
    return WAYS.map(([axis, along]) => {
      const terms = outermostSpots(outline, axis).flatMap((side, i) => spotTerms(side, along, i === 0 ? -1 : 1));
      return { kind: "width", axis, base, form: outline.curves.length, length: widthOf(outline, axis), terms };
    });
  }
}
