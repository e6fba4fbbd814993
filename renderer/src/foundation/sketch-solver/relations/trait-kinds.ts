import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { allAlongTerms } from "../drawing/outline.ts";
import type { Term } from "../drawing/terms.ts";
import { lengthTraits, SHORTEST } from "../least-change/prices.ts";
import type { About, Measured, Trait } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import { lengthOf, sumMeasured, together, turnOf } from "./measures.ts";

/** Stays what it was, or gets what is wanted. */
export const changeTrait = (
  about: About,
  weight: number,
  { unknowns, measure, drawn }: Measured,
  wanted = drawn,
): Trait => ({ kind: "other", about, weight, unknowns, measure: (...values) => measure(...values) - wanted });

/** A sum of coordinates, each times its factor, in units of a size. */
export const placeTrait = (about: About, weight: number, terms: readonly Term[], size: number, at: ValueOf): Trait =>
  changeTrait(
    about,
    weight,
    sumMeasured(
      terms.map(([unknown, factor]) => [unknown, factor / size]),
      at,
    ),
  );

/** The length of a line. */
export function stretchTraits(about: About, weight: number, line: SolverLine, at: ValueOf): readonly Trait[] {
  const length = lengthOf(line, at);
  return length.drawn > SHORTEST ? lengthTraits(about, weight, length) : [];
}

/** A length that is a sum of coordinates or radii, each times its factor. */
export const sumTraits = (about: About, weight: number, terms: readonly Term[], at: ValueOf): readonly Trait[] =>
  lengthTraits(about, weight, sumMeasured(terms, at));

/** How far one point is from another along a direction. */
export const distanceTraits = (
  about: About,
  weight: number,
  from: SolverPoint,
  to: SolverPoint,
  along: Vec2,
  at: ValueOf,
): readonly Trait[] => sumTraits(about, weight, [...allAlongTerms(from, along, -1), ...allAlongTerms(to, along)], at);

/** The direction of a line. */
export const turnTraits = (weight: number, line: SolverLine, at: ValueOf): readonly Trait[] =>
  Math.hypot(at(line.b.x) - at(line.a.x), at(line.b.y) - at(line.a.y)) < SHORTEST
    ? []
    : [{ kind: "turn", about: "line", weight, ...turnOf(line, at) }];

/** The angle between two lines. */
export const tiltTrait = (about: About, weight: number, one: SolverLine, other: SolverLine, at: ValueOf): Trait =>
  changeTrait(about, weight, together([turnOf(one, at), 1], [turnOf(other, at), -1]));
