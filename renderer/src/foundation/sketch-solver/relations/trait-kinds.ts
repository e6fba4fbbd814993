import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { allAlongTerms } from "../drawing/outline.ts";
import { sumOf, type Term } from "../drawing/terms.ts";
import { lengthTraits, SHORTEST } from "../least-change/prices.ts";
import { MOST_TERMS, type About, type Measure, type Trait } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

const coordinatesOf = (points: readonly SolverPoint[]): readonly Unknown[] => points.flatMap(({ x, y }) => [x, y]);

/** Along the coordinates of a point: of the first, second... of those that are measured. */
function setSlopes(slopes: Float64Array, point: number, x: number, y: number): void {
  slopes[2 * point] = x;
  slopes[2 * point + 1] = y;
}

/** What can be measured of a drawing, before anything is said of it. */
export type Measured = Pick<Trait, "unknowns" | "measure">;

/** A sum of what is measured, each times its factor. */
export function together(...parts: readonly (readonly [part: Measured, times: number])[]): Measured {
  const unknowns = parts.flatMap(([part]) => part.unknowns);
  const measure: Measure = (valueOf, slopes) => {
    let [sum, place] = [0, unknowns.length];
    // Each writes its slopes to the start, from where they move to their place: so the last one comes first.
    for (const [part, times] of parts.toReversed()) {
      const count = part.unknowns.length;
      place -= count;
      sum += part.measure(valueOf, slopes) * times;
      for (let i = count - 1; i >= 0; i--) slopes[place + i] = (slopes[i] ?? 0) * times;
    }
    return sum;
  };
  return { unknowns, measure };
}

/** Goes on being what it was, or gets what is wanted. */
export const changeTrait = (about: About, weight: number, { unknowns, measure }: Measured, wanted = 0): Trait => ({
  kind: "other",
  about,
  weight,
  unknowns,
  measure: (valueOf, slopes) => measure(valueOf, slopes) - wanted,
});

export const lengthOf = ({ a, b }: SolverLine): Measured => ({
  unknowns: coordinatesOf([a, b]),
  measure(valueOf, slopes) {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const length = Math.sqrt(x * x + y * y) || SHORTEST;
    setSlopes(slopes, 0, -x / length, -y / length);
    setSlopes(slopes, 1, x / length, y / length);
    return length;
  },
});

export const sumMeasured = (terms: readonly Term[]): Measured => ({
  unknowns: terms.map(([unknown]) => unknown),
  measure: (valueOf, slopes) => sumOf(terms, valueOf, slopes),
});

/** The length of a line. */
export function stretchTraits(about: About, weight: number, line: SolverLine, at: ValueOf): readonly Trait[] {
  const { unknowns, measure } = lengthOf(line);
  const drawn = measure(at, new Float64Array(MOST_TERMS));
  return drawn > SHORTEST ? lengthTraits(about, weight, unknowns, drawn, measure) : [];
}

/** A length that is a sum of coordinates or radii, each times its factor. */
export function sumTraits(about: About, weight: number, terms: readonly Term[], drawn: number): readonly Trait[] {
  const { unknowns, measure } = sumMeasured(terms);
  return lengthTraits(about, weight, unknowns, drawn, measure);
}

/** How far one point is from another along a direction. */
export const distanceTraits = (
  about: About,
  weight: number,
  from: SolverPoint,
  to: SolverPoint,
  along: Vec2,
  drawn: number,
): readonly Trait[] =>
  sumTraits(about, weight, [...allAlongTerms(from, along, -1), ...allAlongTerms(to, along)], drawn);

/** How far points are from a line on average, on the side where they were drawn. */
export function lineDistance(
  points: readonly SolverPoint[],
  { a, b }: SolverLine,
  at: ValueOf,
): Measured & { readonly drawn: number } {
  const count = points.length;
  let side = 1;
  const measure: Measure = (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    let toX = -valueOf(a.x);
    let toY = -valueOf(a.y);
    for (const point of points) {
      toX += valueOf(point.x) / count;
      toY += valueOf(point.y) / count;
    }
    const length = Math.sqrt(x * x + y * y) || SHORTEST;
    const acrossX = (-y / length) * side;
    const acrossY = (x / length) * side;
    const share = (x * toX + y * toY) / length ** 2;
    for (let i = 0; i < count; i++) setSlopes(slopes, i, acrossX / count, acrossY / count);
    setSlopes(slopes, count, acrossX * (share - 1), acrossY * (share - 1));
    setSlopes(slopes, count + 1, -acrossX * share, -acrossY * share);
    return acrossX * toX + acrossY * toY;
  };
  const drawn = measure(at, new Float64Array(MOST_TERMS));
  if (drawn < 0) side = -1;
  return { unknowns: coordinatesOf([...points, a, b]), drawn: Math.abs(drawn), measure };
}

/** The direction of a line, in radians. */
export const turnTraits = (weight: number, line: SolverLine, at: ValueOf): readonly Trait[] =>
  Math.hypot(at(line.b.x) - at(line.a.x), at(line.b.y) - at(line.a.y)) < SHORTEST
    ? []
    : [{ kind: "turn", about: "line", weight, ...turnOf(line, at) }];

/** The angle between two lines. */
export const tiltTrait = (about: About, weight: number, one: SolverLine, other: SolverLine, at: ValueOf): Trait =>
  changeTrait(about, weight, together([turnOf(one, at), 1], [turnOf(other, at), -1]));

function turnOf({ a, b }: SolverLine, at: ValueOf): Measured {
  const [drawnX, drawnY] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
  const measure: Measure = (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const square = x * x + y * y || SHORTEST ** 2;
    setSlopes(slopes, 0, y / square, -x / square);
    setSlopes(slopes, 1, -y / square, x / square);
    return Math.atan2(drawnX * y - drawnY * x, drawnX * x + drawnY * y);
  };
  return { unknowns: coordinatesOf([a, b]), measure };
}

/** A sum of coordinates, each times its factor, in units of a size. */
export function placeTrait(about: About, weight: number, terms: readonly Term[], size: number, at: ValueOf): Trait {
  const own = terms.map(([unknown, factor]): Term => [unknown, factor / size]);
  return changeTrait(about, weight, sumMeasured(own), sumOf(own, at));
}
