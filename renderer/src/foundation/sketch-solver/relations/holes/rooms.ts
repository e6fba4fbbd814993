import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { nearestSide, seenSides, type Sight } from "../../drawing/nearest-side.ts";
import { sidesOf, spotTerms, WAYS, widthOf, type Axis, type Outline } from "../../drawing/outline.ts";
import { felt } from "../../drawing/terms.ts";
import { leastTrait, SHORT, shortTrait } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance, plus } from "../measures.ts";
import { placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./contents.ts";
import { equalRoomTraits, type Room } from "./equal-rooms.ts";

/** The share of a distance that is left while others can give way. */
const ROOM_LEFT = 0.5;
/** The share of an outline's width up to which what is left on both sides of it together are thin walls. */
const THIN = 0.5;
/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;

/**
 * All outlines keep off what is next to them. What has no other place, as a hole in a disc has, keeps its distance from that
 * as well, and in the middle it stays there.
 */
export function roomTraits({ drawing, layout, all, free }: Contents): readonly Trait[] {
  const { at, near, moves } = drawing;
  const { baseOf, solidArcs } = layout;
  /** Holes and slots: they keep their size. */
  const rounded = new Set(solidArcs.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : [])));
  const rooms = [...free].filter(({ shape }) => !rounded.has(shape)).flatMap(widthsOf);
  const traits = all.flatMap((outline) => WAYS.flatMap(([axis, along]) => keepRoom(outline, axis, along)));
  return [...traits, ...equalRoomTraits(rooms, drawing)];

  function widthsOf(outline: Outline): readonly Room[] {
    const base = baseOf(outline);
    if (!base) return [];
    return WAYS.map(([axis, along]) => {
      const terms = sidesOf(outline, axis).flatMap((side, i) => spotTerms(side, along, i === 0 ? -1 : 1));
      return { kind: "width", axis, base, form: outline.curves.length, length: widthOf(outline, axis), terms };
    });
  }

  function keepRoom(outline: Outline, axis: Axis, along: Vec2): readonly Trait[] {
    const base = baseOf(outline);
    const sights = [along, scale2(along, -1)].flatMap((ahead) => sightFrom(outline, ahead) ?? []);
    const asked = moves.filter(({ shapes }) => shapes.has(outline.shape));
    const left = sights.reduce((sum, { distance }) => sum + distance, 0);
    const isThin = !rounded.has(outline.shape) && left < THIN * widthOf(outline, axis);
    const weight = PLACES.room * (isThin ? SHARES.thinWall : 1) * (asked.length > 0 ? SHARES.sent : 1);
    return sights.flatMap((sight) => {
      const { shape, distance, isSteady, slant } = sight;
      const terms = felt(sight.terms);
      const keepOff = slant
        ? keepOffSlant(weight, sight, slant)
        : leastTrait(weight * ROOM.aroundHole, SHORT, { ...sight, terms }, at);
      // Between a window and a slanting side, there is a wall that keeps its thickness by itself.
      const isWall = slant !== undefined && !rounded.has(outline.shape);
      if (isWall || !free.has(outline)) return [keepOff];
      // A distance that is typed changes alone.
      const isTyped = asked.some(({ shapes }) => shapes.has(shape));
      if (base && shape === base.shape && isSteady && !isTyped)
        rooms.push({ kind: "wall", axis, base, form: slant ? 1 : 0, length: distance, terms });
      return [
        keepOff,
        leastTrait(weight * ROOM.halfAroundHole, ROOM_LEFT, { distance, terms }, at),
        placeTrait("gap", weight, terms, Math.max(distance, near), at),
      ];
    });
  }

  /** Straight across, as the side may turn. */
  function keepOffSlant(weight: number, { from: { point, radius } }: Sight, side: SolverLine): Trait {
    const size = radius === undefined ? 0 : at(radius);
    return shortTrait("gap", weight * ROOM.aroundHole, plus(lineDistance([point], side, at), -size));
  }

  /** The nearest on one side, from its outermost places there. */
  function sightFrom(outline: Outline, ahead: Vec2): Sight | undefined {
    const { shape, spots } = outline;
    // What stands on its own beside a wheel or a head may come close to that.
    const isAlone = baseOf(outline) === undefined;
    const seen = seenSides(layout, (other) => other !== shape && !(isAlone && rounded.has(other)));
    const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
    return (
      spots
        .filter(({ place }) => dot2(place, ahead) > farthest - near)
        .flatMap((spot) => nearestSide(seen, at, spot, ahead, true) ?? [])
        // Where a belt touches its wheel, there is no gap to keep.
        .filter(({ distance }) => distance > near)
        .toSorted((one, other) => one.distance - other.distance)[0]
    );
  }
}
