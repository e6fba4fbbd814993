import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { sumOf, type Term } from "../drawing/terms.ts";
import { lengthTraits, SHORTEST } from "../least-change/prices.ts";
import { MOST_TERMS, type About, type Measure, type Trait } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

const unknownsOf = ({ a, b }: SolverLine): readonly Unknown[] => [a.x, a.y, b.x, b.y];

/** The length of a line. */
export function stretchTraits(
  about: About,
  weight: number,
  line: SolverLine,
  at: ValueOf,
  least?: number,
): readonly Trait[] {
  const measure: Measure = (valueOf, slopes) => {
    const x = valueOf(line.b.x) - valueOf(line.a.x);
    const y = valueOf(line.b.y) - valueOf(line.a.y);
    const length = Math.sqrt(x * x + y * y) || SHORTEST;
    slopes[0] = -x / length;
    slopes[1] = -y / length;
    slopes[2] = x / length;
    slopes[3] = y / length;
    return length;
  };
  const drawn = Math.hypot(at(line.b.x) - at(line.a.x), at(line.b.y) - at(line.a.y));
  return drawn < SHORTEST ? [] : lengthTraits(about, weight, unknownsOf(line), drawn, measure, least);
}

/** How far one point is from another along a direction. */
export function distanceTraits(
  about: About,
  weight: number,
  from: SolverPoint,
  to: SolverPoint,
  [x, y]: Vec2,
  drawn: number,
): readonly Trait[] {
  return lengthTraits(about, weight, unknownsOf({ a: from, b: to }), drawn, (valueOf, slopes) => {
    slopes[0] = -x;
    slopes[1] = -y;
    slopes[2] = x;
    slopes[3] = y;
    return x * (valueOf(to.x) - valueOf(from.x)) + y * (valueOf(to.y) - valueOf(from.y));
  });
}

/** How far it is from one coordinate to a greater one. */
export function extentTraits(weight: number, [low, high]: readonly [Unknown, Unknown], at: ValueOf): readonly Trait[] {
  return lengthTraits("extent", weight, [low, high], at(high) - at(low), (valueOf, slopes) => {
    slopes[0] = -1;
    slopes[1] = 1;
    return valueOf(high) - valueOf(low);
  });
}

/** How far points are from a line on average, on the side where they were drawn. */
export function lineDistance(
  points: readonly SolverPoint[],
  { a, b }: SolverLine,
  at: ValueOf,
): Pick<Trait, "unknowns" | "measure"> & { readonly drawn: number } {
  const end = 2 * points.length;
  const beside = (valueOf: ValueOf, slopes: Float64Array, side: number): number => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    let toX = -valueOf(a.x);
    let toY = -valueOf(a.y);
    for (const point of points) {
      toX += valueOf(point.x) / points.length;
      toY += valueOf(point.y) / points.length;
    }
    const length = Math.sqrt(x * x + y * y) || SHORTEST;
    const acrossX = (-y / length) * side;
    const acrossY = (x / length) * side;
    const share = (x * toX + y * toY) / length ** 2;
    for (let i = 0; i < end; i += 2) {
      slopes[i] = acrossX / points.length;
      slopes[i + 1] = acrossY / points.length;
    }
    slopes[end] = -acrossX * (1 - share);
    slopes[end + 1] = -acrossY * (1 - share);
    slopes[end + 2] = -acrossX * share;
    slopes[end + 3] = -acrossY * share;
    return acrossX * toX + acrossY * toY;
  };
  const drawn = beside(at, new Float64Array(MOST_TERMS), 1);
  const side = drawn < 0 ? -1 : 1;
  return {
    unknowns: [...points.flatMap(({ x, y }) => [x, y]), a.x, a.y, b.x, b.y],
    drawn: Math.abs(drawn),
    measure: (valueOf, slopes) => beside(valueOf, slopes, side),
  };
}

/** The direction of a line, in radians. */
export function turnTraits(weight: number, line: SolverLine, at: ValueOf): readonly Trait[] {
  if (Math.hypot(at(line.b.x) - at(line.a.x), at(line.b.y) - at(line.a.y)) < SHORTEST) return [];
  return [{ kind: "turn", about: "line", weight, unknowns: unknownsOf(line), measure: turnOf(line, at) }];
}

/** The angle between two lines. */
export function tiltTrait(about: About, weight: number, one: SolverLine, other: SolverLine, at: ValueOf): Trait {
  const [ofOne, ofOther] = [turnOf(one, at), turnOf(other, at)];
  const measure: Measure = (valueOf, slopes) => {
    const turn = ofOther(valueOf, slopes);
    for (let i = 0; i < 4; i++) slopes[i + 4] = -(slopes[i] ?? 0);
    return ofOne(valueOf, slopes) - turn;
  };
  return { kind: "other", about, weight, unknowns: [...unknownsOf(one), ...unknownsOf(other)], measure };
}

function turnOf({ a, b }: SolverLine, at: ValueOf): Measure {
  const [drawnX, drawnY] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
  return (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const square = x * x + y * y || SHORTEST ** 2;
    slopes[0] = y / square;
    slopes[1] = -x / square;
    slopes[2] = -y / square;
    slopes[3] = x / square;
    return Math.atan2(drawnX * y - drawnY * x, drawnX * x + drawnY * y);
  };
}

/** A sum of coordinates, each times its factor, in units of a size. */
export function placeTrait(about: About, weight: number, terms: readonly Term[], size: number, at: ValueOf): Trait {
  const own = terms.map(([unknown, factor]): Term => [unknown, factor / size]);
  const wanted = sumOf(own, at);
  const measure: Measure = (valueOf, slopes) => sumOf(own, valueOf, slopes) - wanted;
  return { kind: "other", about, weight, unknowns: terms.map(([unknown]) => unknown), measure };
}
