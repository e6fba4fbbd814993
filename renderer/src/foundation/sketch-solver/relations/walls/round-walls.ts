import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { AXES } from "../../drawing/axes.ts";
import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { nearestSide, seenSides } from "../../drawing/nearest-side.ts";
import { SIDES, SAME_PLACE } from "../../drawing/outline.ts";
import { reaches, type RoundSide } from "../../drawing/round-sides.ts";
import { joinTerms, stepBetween } from "../../drawing/terms.ts";
import { leastTrait, SHORT } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM } from "../../least-change/weights.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import { placeTrait } from "../trait-kinds.ts";

/** Up to that share of an arc's width, what is beyond it is a floor, a waist or a bow. */
const FLOOR = 0.6;
/** The share of its width that a ring keeps while others can give way. */
const RING_LEFT = 0.5;

/** Radians: from this close to its end, an arc is looked at there. */
const NEAR_END = 0.2;
/** A share of the smaller radius: arcs whose centres are further apart have nothing to do with each other. */
const NEARLY_CONCENTRIC = 0.5;

/** What runs round an arc or a circle goes along with that, and what is cut out round leaves the sides whole. */
export const roundWallTraits = (drawing: Drawing, layout: Layout): readonly Trait[] => [
  ...ringTraits(drawing, layout),
  ...besideArcTraits(drawing, layout),
];

/** Between arcs and circles about one centre, and arcs of an outline about nearly one. */
function ringTraits({ geometry, at }: Drawing, { round }: Layout): readonly Trait[] {
  return round.flatMap((one, i) => round.slice(0, i).flatMap((other) => keepRing(one, other)));

  function keepRing(one: RoundSide, other: RoundSide): readonly Trait[] {
    const [inner, outer] = at(one.radius) < at(other.radius) ? [one, other] : [other, one];
    const apart = dist2(geometry.position(one.center), geometry.position(other.center));
    const radius = at(inner.radius);
    const width = at(outer.radius) - radius;
    const isWall = width > SAME_PLACE;
    if (one.isCircle || other.isCircle) {
      if (apart > SAME_PLACE || !isWall) return [];
      const terms = stepBetween(inner.radius, outer.radius);
      return [leastTrait("gap", ROOM.ring, RING_LEFT, width, terms, [], at)];
    }
    const isNear = one.shape === other.shape && apart < radius * NEARLY_CONCENTRIC && areBentAlike(one, other);
    if (apart > SAME_PLACE && !isNear) return [];
    // By the larger radius: a small one that no longer fits in there has to leave the common centre.
    const centres = AXES.flatMap((axis) =>
      keep(PLACES.oneCentre, inner.center[axis], outer.center[axis], at(outer.radius)),
    );
    return centres.concat(keep(PLACES.roundWall, inner.radius, outer.radius, isWall ? width : radius));
  }

  function keep(weight: number, from: Unknown, to: Unknown, size: number): readonly Trait[] {
    return from === to ? [] : [placeTrait("gap", weight, stepBetween(from, to), size, at)];
  }
}

/** Whether one lies on the same side of its centre as the other: two rounded corners of a narrow end don't. */
const areBentAlike = (one: RoundSide, other: RoundSide): boolean =>
  reaches(one, middleWay(other)) || reaches(other, middleWay(one));

const middleWay = ({ start, sweep }: RoundSide): Vec2 => [Math.cos(start + sweep / 2), Math.sin(start + sweep / 2)];

/** From where an arc reaches farthest, straight on to the next side of its outline. */
function besideArcTraits({ geometry, at }: Drawing, layout: Layout): readonly Trait[] {
  const arcs = layout.round.filter(({ isCircle }) => !isCircle);
  const radii = new Set(arcs.map(({ radius }) => radius));
  return arcs.flatMap(({ center, radius, shape, start, sweep }) => {
    const [x, y] = geometry.position(center);
    const reach = at(radius);
    const width = 2 * reach * Math.sin(Math.min(sweep, Math.PI) / 2);
    const middle = { start: start + NEAR_END, sweep: sweep - 2 * NEAR_END };
    return SIDES.filter((out) => reaches(middle, out)).flatMap((out) => {
      const place = [x + reach * out[0], y + reach * out[1]] as const;
      const sight = nearestSide(
        seenSides(layout, (other) => other === shape),
        at,
        { point: center, radius, out, place },
        out,
      );
      if (!sight) return [];
      const { distance, sizes } = sight;
      const terms = joinTerms(sight.terms);
      const atLeast = (weight: number, share: number): Trait =>
        leastTrait("gap", weight, share, distance, terms, sizes, at);
      const room = atLeast(ROOM.besideArc, SHORT);
      if (distance > FLOOR * width) return [room];
      const isBow = terms.some(([unknown]) => unknown !== radius && radii.has(unknown));
      return [room, isBow ? placeTrait("gap", PLACES.bow, terms, distance, at) : atLeast(ROOM.belowArc, 1)];
    });
  });
}
