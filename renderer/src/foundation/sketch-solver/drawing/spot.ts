import { dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SolverPoint, Unknown } from "../problem/unknowns.ts";

import type { Term } from "./terms.ts";

/** What a place moves with. */
export interface Moving {
  /** It goes along with these points, by their shares. */
  readonly points: readonly (readonly [point: SolverPoint, share: number])[];
  /** On an arc it also goes out from the centre, this way. */
  readonly rim?: { readonly radius: Unknown; readonly out: Vec2; readonly staysInPlace: boolean };
}

/** A place in a drawing. */
export interface Spot extends Moving {
  readonly place: Vec2;
}

export const cornerSpot = (point: SolverPoint, place: Vec2): Spot => ({ place, points: [[point, 1]] });

/** How far it goes along a direction, or so many times that. A circle that grows goes nowhere. */
export const goingTerms = ({ points, rim }: Moving, along: Vec2, times = 1): readonly Term[] => [
  ...points.flatMap(([{ x, y }, share]): readonly Term[] => [
    [x, along[0] * share * times],
    [y, along[1] * share * times],
  ]),
  ...(rim?.staysInPlace === false ? [rimTerm(rim, along, times)] : []),
];

/** How far it does as its circle grows. */
export const growingTerms = ({ rim }: Moving, along: Vec2, times = 1): readonly Term[] =>
  rim?.staysInPlace ? [rimTerm(rim, along, times)] : [];

const rimTerm = ({ radius, out }: NonNullable<Moving["rim"]>, along: Vec2, times: number): Term => [
  radius,
  dot2(out, along) * times,
];

export const spotTerms = (spot: Moving, along: Vec2, times = 1): readonly Term[] => [
  ...goingTerms(spot, along, times),
  ...growingTerms(spot, along, times),
];
