import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { allAlongTerms } from "../drawing/outline.ts";
import { sumOf, type Term } from "../drawing/terms.ts";
import { lengthTraits, SHORTEST } from "../least-change/prices.ts";
import { MOST_TERMS, type About, type Measure, type Trait } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

const unknownsIn = (terms: readonly Term[]): readonly Unknown[] => terms.map(([unknown]) => unknown);
const coordinatesOf = (points: readonly SolverPoint[]): readonly Unknown[] => points.flatMap(({ x, y }) => [x, y]);

/** Along the coordinates of a point: of the first, second... of those that are measured. */
function setSlopes(slopes: Float64Array, point: number, x: number, y: number): void {
  slopes[2 * point] = x;
  slopes[2 * point + 1] = y;
}

/** The length of a line. */
export function stretchTraits(about: About, weight: number, { a, b }: SolverLine, at: ValueOf): readonly Trait[] {
  const measure: Measure = (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const length = Math.sqrt(x * x + y * y) || SHORTEST;
    setSlopes(slopes, 0, -x / length, -y / length);
    setSlopes(slopes, 1, x / length, y / length);
    return length;
  };
  const drawn = measure(at, new Float64Array(MOST_TERMS));
  return drawn > SHORTEST ? lengthTraits(about, weight, coordinatesOf([a, b]), drawn, measure) : [];
}

/** A length that is a sum of coordinates or radii, each times its factor. */
export const sumTraits = (about: About, weight: number, terms: readonly Term[], drawn: number): readonly Trait[] =>
  lengthTraits(about, weight, unknownsIn(terms), drawn, (valueOf, slopes) => sumOf(terms, valueOf, slopes));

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
): Pick<Trait, "unknowns" | "measure"> & { readonly drawn: number } {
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
export function turnTraits(weight: number, line: SolverLine, at: ValueOf): readonly Trait[] {
  if (Math.hypot(at(line.b.x) - at(line.a.x), at(line.b.y) - at(line.a.y)) < SHORTEST) return [];
  return [
    { kind: "turn", about: "line", weight, unknowns: coordinatesOf([line.a, line.b]), measure: turnOf(line, at) },
  ];
}

/** The angle between two lines. */
export function tiltTrait(about: About, weight: number, one: SolverLine, other: SolverLine, at: ValueOf): Trait {
  const [ofOne, ofOther] = [turnOf(one, at), turnOf(other, at)];
  const measure: Measure = (valueOf, slopes) => {
    const turn = ofOther(valueOf, slopes);
    for (let i = 0; i < 4; i++) slopes[i + 4] = -(slopes[i] ?? 0);
    return ofOne(valueOf, slopes) - turn;
  };
  return { kind: "other", about, weight, unknowns: coordinatesOf([one.a, one.b, other.a, other.b]), measure };
}

function turnOf({ a, b }: SolverLine, at: ValueOf): Measure {
  const [drawnX, drawnY] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
  return (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const square = x * x + y * y || SHORTEST ** 2;
    setSlopes(slopes, 0, y / square, -x / square);
    setSlopes(slopes, 1, -y / square, x / square);
    return Math.atan2(drawnX * y - drawnY * x, drawnX * x + drawnY * y);
  };
}

/** A sum of coordinates, each times its factor, in units of a size. */
export function placeTrait(about: About, weight: number, terms: readonly Term[], size: number, at: ValueOf): Trait {
  const own = terms.map(([unknown, factor]): Term => [unknown, factor / size]);
  const wanted = sumOf(own, at);
  const measure: Measure = (valueOf, slopes) => sumOf(own, valueOf, slopes) - wanted;
  return { kind: "other", about, weight, unknowns: unknownsIn(terms), measure };
}
