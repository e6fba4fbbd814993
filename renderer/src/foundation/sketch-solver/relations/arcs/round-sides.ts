import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing, RoundSide, Shape } from "../../drawing/drawing.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import { stepBetween } from "../../drawing/terms.ts";
import { lengthTraits } from "../../least-change/prices.ts";
import type { Measure, Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import { placeTrait, stretchTraits, sumTraits, tiltTrait } from "../trait-kinds.ts";

import { arcJoints } from "./arc-joints.ts";
import type { BentSides } from "./bent-sides.ts";
import type { Discs } from "./discs.ts";

/** Radians. Round ends begin there; what turns less is rather a bent side. */
export const ALMOST_HALF = 0.75 * Math.PI;

/** The sizes and bends of circles and arcs, and how these go on into what is beside them. */
export function roundSideTraits(drawing: Drawing, discs: Discs, bent: BentSides): readonly Trait[] {
  const { at } = drawing;
  const jointTraits = arcJoints(drawing);
  return drawing.round.flatMap((side) => {
    const { id, center, radius, ends, sweep } = side;
    const [start, end] = ends;
    // What is cut off a disc leaves the rest of it as large, and what ends on it may do so at any angle.
    if (discs.has(id) || !start || !end)
      return [...sumTraits("line", LENGTHS.radius, [[radius, 1]], at(radius)), ...jointTraits(side, "even", "tip")];

    const { unknowns, measure } = tiltTrait("form", 1, { a: center, b: end }, { a: center, b: start }, at);
    const turned: Measure = (valueOf, slopes) => sweep + measure(valueOf, slopes);
    const beyondHalf: Measure = (valueOf, slopes) => turned(valueOf, slopes) - Math.PI;
    const bulb: Trait = { kind: "limit", about: "form", weight: TURNS.bulb, unknowns, measure: beyondHalf };
    const size = stretchTraits("radius", LENGTHS.radius, { a: center, b: start }, at);

    // A bent side counts like the straight one between its ends, and keeps its bend.
    if (bent.has(id))
      return [
        ...lengthTraits("form", LENGTHS.bend, unknowns, sweep, turned),
        bulb,
        ...(sweep > ALMOST_HALF ? size : []),
        ...jointTraits(side, "even", "odd"),
      ];

    // Round ends and corners keep their radius.
    return [...size, bulb, ...jointTraits(side, "even", "odd", "tip")];
  });
}

/**
 * Arcs of one size, such as the ends of notches or the lobes of a heart, stay of one size. An offset goes
 * along with its outline instead.
 */
export function twinArcTraits({ round, at }: Drawing, offsets: ReadonlySet<Shape>): readonly Trait[] {
  const arcs = round.filter(({ isCircle, shape }) => !isCircle && !offsets.has(shape));
  const areTwins = (one: RoundSide, other: RoundSide): boolean =>
    one.shape === other.shape && Math.abs(at(one.radius) - at(other.radius)) < SAME_PLACE;
  return groupAlike(arcs, areTwins).flatMap(([first, ...others]) =>
    others.map(({ radius }) =>
      placeTrait("alike", PLACES.twins, stepBetween(first?.radius ?? radius, radius), at(radius), at),
    ),
  );
}
