import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { DrawnArc } from "../../drawing/drawn-arcs.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { stepBetween, sumOf } from "../../drawing/terms.ts";
import { leastTrait } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, ROOM, TURNS } from "../../least-change/weights.ts";
import { together, turnOf } from "../measures.ts";
import { changeTrait, placeTrait, stretchTraits, sumTraits } from "../trait-kinds.ts";

import type { Discs } from "./discs.ts";

/** The share that stays of what is between them and the rim. */
const LEFT_WITHIN = 0.5;

/** Circles and arcs keep their radius. How far an arc turns follows from the sides that it meets (`arc-joints.ts`). */
export const arcRadiusTraits = ({ arcs, at }: Drawing, discs: Discs): readonly Trait[] =>
  arcs.flatMap(({ id, center, radius, ends: [start, end], sweep }) => {
    const keepSize = sumTraits("line", LENGTHS.radius, [[radius, 1]], at);
    if (!start || !end) return keepSize;
    // What is cut off a disc leaves the rest of it as large, and stays open, or its neck would get lost.
    if (discs.has(id)) return [...keepSize, ...stretchTraits("line", LENGTHS.opening, { a: start, b: end }, at)];
    const keepRadius = stretchTraits("radius", LENGTHS.radius, { a: center, b: start }, at);
    // Beyond half a turn, an arc would run through the sides that it ends on.
    const turn = together([turnOf({ a: center, b: end }, at), 1], [turnOf({ a: center, b: start }, at), -1]);
    return [...keepRadius, { ...changeTrait("form", TURNS.bulb, turn, Math.PI - sweep), kind: "limit" }];
  });

/** Arcs of one size in an outline, such as the ends of notches or the lobes of a heart, stay of one size. An offset goes along with its outline instead. */
export function twinArcTraits({ arcs, at }: Drawing, inBands: ReadonlySet<Shape>): readonly Trait[] {
  const free = arcs.filter(({ shape }) => !inBands.has(shape));
  const areTwins = (one: DrawnArc, other: DrawnArc): boolean =>
    one.shape === other.shape && Math.abs(at(one.radius) - at(other.radius)) < SAME_PLACE;
  return groupAlike(free, areTwins).flatMap(([first, ...others]) =>
    others.map(({ radius }) => placeTrait("alike", PLACES.twins, stepBetween(first.radius, radius), at(radius), at)),
  );
}

/** What lies about the middle of a disc, as a curved slot does, gets another radius rather than run out of it. */
export const roundSlotTraits = ({ at, placeOf }: Drawing, arcs: readonly DrawnArc[]): readonly Trait[] =>
  arcs.flatMap((disc) => {
    if (!disc.isCircle) return [];
    const inside = arcs.filter(
      ({ center, radius }) => at(radius) < at(disc.radius) && placeOf(center) === placeOf(disc.center),
    );
    return inside.map(({ radius }) => {
      const terms = stepBetween(radius, disc.radius);
      return leastTrait(ROOM.withinDisc, LEFT_WITHIN, { distance: sumOf(terms, at), terms }, at);
    });
  });
