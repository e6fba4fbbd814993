import { cross2, dot2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";

import { isStraight, type Shape } from "../../drawing/drawing.ts";
import { nearestSide, seenSides, type Sight } from "../../drawing/nearest-side.ts";
import { SIDES, WAYS, widthOf, type Outline, type Spot } from "../../drawing/outline.ts";
import { felt, joinTerms } from "../../drawing/terms.ts";
import { leastTrait, SHORT } from "../../least-change/prices.ts";
import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../../least-change/weights.ts";
import type { ValueOf } from "../../problem/equations.ts";
import { lineDistance, placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./place-in-outline.ts";

/** The share of a distance that is left in a frame. */
const HALF = 0.5;
/** What a size sends elsewhere keeps as much room as it had, up to so many times its width: arms go along with holes. */
const MOST_ROOM = 1.5;
/** A share of the size of the sketch: nothing holds tighter what is nearer to it than that. */
export const CLOSE_BY = 0.02;
/** The share of its width up to which what is left on both sides of a window together are thin walls. */
const THIN = 0.5;

/**
 * How far it is from each shape to what stands around it. What lies in a frame stays in there: midway between its sides, or
 * near the one that it was drawn at.
 */
export function roomTraits(contents: Contents): readonly Trait[] {
  const { drawing, layout, free, inDiscs, holesAndSlots, bases, goesFar, areAsked } = contents;
  const { geometry, at, size, near, endsOn } = drawing;
  const { outlines, frameOf, straight, round } = layout;
  const circles = new Set(round.flatMap(({ shape, isCircle }) => (isCircle ? [shape] : [])));
  const slants = new Set(
    straight.flatMap((side) => (isStraight(side, at) ? [] : [side.a, side.b].map(drawing.placeOf))),
  );
  const roomIn = rememberLast(roomAbout);
  return [
    ...free.flatMap(keepDistances),
    // What lies in a disc or ends on it has its place there, unless something else comes in its way.
    ...outlines
      .filter(({ shape }) => inDiscs.has(shape) || endsOn.has(shape))
      .flatMap(keepDistances)
      .filter(({ kind }) => kind === "least length"),
    ...[...bases].flatMap(keepInside),
  ];

  function keepDistances(outline: Outline): readonly Trait[] {
    const { shape } = outline;
    if (goesFar(shape)) return [];
    const base = bases.get(outline) ?? frameOf(outline);
    const sights = sightsFrom(outline, base);
    const ownFirmness = areAsked(shape, shape) ? SHARES.sent : 1;
    const areThin = WAYS.map(([axis]) => {
      const both = sights.slice(2 * axis, 2 * axis + 2).map((sight) => sight?.distance ?? Infinity);
      return !holesAndSlots.has(shape) && Math.min(...both) + Math.max(...both) < THIN * widthOf(outline, axis);
    });
    const distances = sights.flatMap((sight, side) =>
      sight
        ? keepDistance(outline, sight, base, (areThin[Math.floor(side / 2)] ? SHARES.thinWall : 1) * ownFirmness)
        : [],
    );
    const [right, left, up, down] = sights;
    return base
      ? [...distances, ...keepMidway(shape, base, left, right), ...keepMidway(shape, base, down, up)]
      : distances;
  }

  /** The nearest to each side, from its outermost places there. */
  function sightsFrom(outline: Outline, base: Outline | undefined): readonly (Sight | undefined)[] {
    const { shape, spots } = outline;
    const seen = seenSides(layout, (other) => other !== shape && (base !== undefined || !circles.has(other)));
    // Where a belt touches its wheel, there is no gap to keep.
    const doTouch = ({ shape: met, distance }: Sight): boolean =>
      distance < near && (endsOn.get(shape)?.has(met) === true || endsOn.get(met)?.has(shape) === true);
    return SIDES.map((ahead) => {
      const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
      const outermost = spots.filter(({ place }) => dot2(place, ahead) > farthest - near);
      const met = outermost.flatMap(
        (spot) => nearestSide(seen, at, spot, ahead, spot.isCircle === true || base !== undefined) ?? [],
      );
      return met.filter((sight) => !doTouch(sight)).toSorted((one, other) => one.distance - other.distance)[0];
    });
  }

  /** On its narrowest side, but no more than so many times its own width. */
  function roomAbout(outline: Outline, base: Outline): number {
    const toBase = sightsFrom(outline, base).flatMap((sight) => (sight?.shape === base.shape ? sight.distance : []));
    return Math.min(MOST_ROOM * widthOf(outline, 0), ...toBase);
  }

  /** Shares of a distance that are to be left in a frame, and their prices. */
  function enoughRoom(
    outline: Outline,
    base: Outline,
    distance: number,
  ): readonly (readonly [share: number, price: number])[] {
    const room = areAsked(outline.shape, outline.shape) ? roomIn(outline, base) : undefined;
    const share = room && Math.min(room / distance, 1);
    // What stands on a side or has its place elsewhere only keeps off.
    const least = frameOf(outline) && !inDiscs.has(outline.shape) ? HALF : SHORT;
    return [
      [SHORT, ROOM.aroundHole],
      [least, ROOM.halfAroundHole],
      ...(share === undefined ? [] : [[share, ROOM.halfAroundHole / share] as const]),
    ];
  }

  function keepDistance(outline: Outline, sight: Sight, base: Outline | undefined, firmness: number): readonly Trait[] {
    const { shape, distance, sizes } = sight;
    if (goesFar(outline.shape) || goesFar(shape)) return [];
    const weight = !base ? PLACES.toOutline : shape === base.shape ? PLACES.toBase : PLACES.pastNeighbour;
    const gap = placeTrait(
      "gap",
      base ? weight * firmness : weight,
      felt(sight.terms),
      shape === base?.shape ? Math.max(distance, size * CLOSE_BY) : distance,
      at,
    );

    // A hole that gets wider only moves where hardly any room is left.
    const atLeast = ([share, price]: readonly [share: number, price: number]): Trait =>
      leastTrait("gap", weight * price, share, distance, felt(sight.room), share > SHORT ? [] : sizes, at);
    // Beside a slanting side, a wall keeps its thickness by itself.
    const isWall = sight.isSlanting && !holesAndSlots.has(outline.shape);
    const isKept = !isWall && !inDiscs.has(shape) && (!base || (shape === base.shape && frameOf(outline) === base));
    return [
      ...(isKept ? [gap] : []),
      ...(base ? enoughRoom(outline, base, distance).map(atLeast) : [atLeast([SHORT, ROOM.aroundHole])]),
    ];
  }

  function keepMidway(shape: Shape, base: Outline, one: Sight | undefined, other: Sight | undefined): readonly Trait[] {
    if (!one?.isEven || !other?.isEven || Math.abs(one.distance - other.distance) > near) return [];
    if (one.shape !== base.shape || other.shape !== base.shape || areAsked(shape, base.shape)) return [];
    const terms = joinTerms([...one.terms, ...other.terms.map(([unknown, factor]) => [unknown, -factor] as const)]);
    return terms.length > MOST_TERMS ? [] : [placeTrait("alike", PLACES.symmetry, terms, one.distance, at)];
  }

  /** On this side of the slanting sides about it, and of those where these end; others are met straight on. */
  function keepInside([outline, frame]: readonly [Outline, Outline]): readonly Trait[] {
    if (!frameOf(outline)) return [];
    return straight.flatMap((side) => {
      if (side.shape !== frame.shape || ![side.a, side.b].some((end) => slants.has(drawing.placeOf(end)))) return [];
      const [from, to] = [geometry.position(side.a), geometry.position(side.b)];
      const across = normalize2(sub2(to, from));
      const beside = ({ place }: Spot): number => cross2(across, sub2(place, from));
      const sides = frame.spots.map(beside);
      const inner = Math.max(...sides) < near ? -1 : Math.min(...sides) > -near ? 1 : 0;
      if (inner === 0) return [];
      const depth = (spot: Spot): number =>
        spot.radius === undefined
          ? inner * beside(spot)
          : inner * cross2(across, sub2(geometry.position(spot.point), from)) - at(spot.radius);
      const [nearest] = outline.spots.toSorted((one, other) => depth(one) - depth(other));
      if (!nearest || depth(nearest) < near) return [];
      const { unknowns, measure } = lineDistance([nearest.point], side, at);
      const drawn = depth(nearest);
      const rim = (valueOf: ValueOf): number => (nearest.radius === undefined ? 0 : valueOf(nearest.radius));
      const atLeast = ([share, price]: readonly [share: number, price: number]): Trait => ({
        kind: "least length",
        about: "gap",
        weight: PLACES.toBase * price,
        unknowns,
        measure(valueOf, slopes) {
          const distance = measure(valueOf, slopes) - rim(valueOf);
          for (let i = 0; i < unknowns.length; i++) slopes[i] = -(slopes[i] ?? 0) / drawn;
          return share - distance / drawn;
        },
      });
      const shares = enoughRoom(outline, frame, drawn);
      return (isStraight(side, at) ? shares.slice(0, 1) : shares).map(atLeast);
    });
  }
}
