import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { DrawnArc } from "../../drawing/drawn-arcs.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { stepBetween } from "../../drawing/terms.ts";
import { lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import { plus, together, turnOf } from "../measures.ts";
import { placeTrait, stretchTraits, sumTraits } from "../trait-kinds.ts";

import type { Bows } from "./bows.ts";
import type { Discs } from "./discs.ts";

/** Radians. */
const ALMOST_HALF = 0.75 * Math.PI;

/** How large circles and arcs are, and how far these turn. */
export const radiusAndBendTraits = ({ arcs, at }: Drawing, discs: Discs, bows: Bows): readonly Trait[] =>
  arcs.flatMap(({ id, center, radius, ends: [start, end], sweep }) => {
    // What is cut off a disc leaves the rest of it as large.
    if (discs.has(id) || !start || !end) return sumTraits("line", LENGTHS.radius, [[radius, 1]], at);

    const keepRadius = stretchTraits("radius", LENGTHS.radius, { a: center, b: start }, at);
    const turn = together([turnOf({ a: center, b: end }, at), 1], [turnOf({ a: center, b: start }, at), -1]);
    // Beyond half a turn, it would run through the sides that it ends on.
    const atMostHalf: Trait = { kind: "limit", about: "form", weight: TURNS.bulb, ...plus(turn, sweep - Math.PI) };

    // Round ends and rounded corners keep their radius.
    if (!bows.has(id)) return [...keepRadius, atMostHalf];
    // A bow keeps its bend instead. A seat that is almost half round keeps both.
    const keepBend = lengthTraits("form", LENGTHS.bend, plus(turn, sweep));
    return [...keepBend, ...(sweep > ALMOST_HALF ? keepRadius : []), atMostHalf];
  });

/**
 * Arcs of one size, such as the ends of notches or the lobes of a heart, stay of one size. An offset goes
 * along with its outline instead.
 */
export function twinArcTraits({ arcs, at }: Drawing, inBands: ReadonlySet<Shape>): readonly Trait[] {
  const free = arcs.filter(({ isCircle, shape }) => !isCircle && !inBands.has(shape));
  const areTwins = (one: DrawnArc, other: DrawnArc): boolean =>
    one.shape === other.shape && Math.abs(at(one.radius) - at(other.radius)) < SAME_PLACE;
  return groupAlike(free, areTwins).flatMap(([first, ...others]) =>
    others.map(({ radius }) => placeTrait("alike", PLACES.twins, stepBetween(first.radius, radius), at(radius), at)),
  );
}
