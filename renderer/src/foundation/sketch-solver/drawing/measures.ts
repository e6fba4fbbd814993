import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

import type { Measure, Measured, Term } from "./drawing.ts";

/** More unknowns than any trait names: two equal steps in a row of slots name 24. */
export const MOST_TERMS = 64;

/** Millimetres. */
export const SHORTEST = 1e-6;

/** A single value, such as a radius. */
export const valueMeasured = (unknown: Unknown, at: ValueOf): Measured => sumMeasured([[unknown, 1]], at);

/** How far it is from one coordinate to another, or so many times that. */
export const stepBetween = (from: Unknown, to: Unknown, times = 1): readonly Term[] => [
  [from, -times],
  [to, times],
];

/** Their sum, which may be drawn as more or less: by as much as what doesn't count, such as the radius of a hole. */
export function sumMeasured(terms: readonly Term[], at: ValueOf, drawn?: number): Measured {
  const rest = drawn === undefined ? 0 : drawn - sumOf(terms, at);
  return {
    unknowns: terms.map(([unknown]) => unknown),
    measure: (valueOf, slopes) => rest + sumOf(terms, valueOf, slopes),
    drawn: drawn ?? sumOf(terms, at),
  };
}

/** Also writes the slope along each of them. It runs so often that even taking the terms apart would show. */
function sumOf(terms: readonly Term[], valueOf: ValueOf, slopes?: Float64Array): number {
  let [sum, place] = [0, 0];
  for (const term of terms) {
    sum += term[1] * valueOf(term[0]);
    if (slopes) slopes[place++] = term[1];
  }
  return sum;
}

/** Along the coordinates of a point: of the first, second... of those that are measured. */
function setSlopes(slopes: Float64Array, point: number, x: number, y: number): void {
  slopes[2 * point] = x;
  slopes[2 * point + 1] = y;
}

/** For the slopes that aren't asked for. */
const unread = new Float64Array(MOST_TERMS);

/** How far it is from one point to another along a direction. */
export const distanceAlong = ([x, y]: Vec2, from: SolverPoint, to: SolverPoint, at: ValueOf): Measured =>
  sumMeasured([...stepBetween(from.x, to.x, x), ...stepBetween(from.y, to.y, y)], at);

export function lengthOf({ a, b }: SolverLine, at: ValueOf): Measured {
  const measure: Measure = (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const length = Math.sqrt(x * x + y * y) || SHORTEST;
    setSlopes(slopes, 0, -x / length, -y / length);
    setSlopes(slopes, 1, x / length, y / length);
    return length;
  };
  return { unknowns: [a.x, a.y, b.x, b.y], measure, drawn: measure(at, unread) };
}

/** In radians, from the direction in which the line was drawn. */
export function turnOf({ a, b }: SolverLine, at: ValueOf): Measured {
  const [drawnX, drawnY] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
  const measure: Measure = (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const square = x * x + y * y || SHORTEST ** 2;
    setSlopes(slopes, 0, y / square, -x / square);
    setSlopes(slopes, 1, -y / square, x / square);
    return Math.atan2(drawnX * y - drawnY * x, drawnX * x + drawnY * y);
  };
  return { unknowns: [a.x, a.y, b.x, b.y], measure, drawn: 0 };
}

/** How far a point is from a line. Beyond the line it is less than nothing. */
export function distanceFrom({ a, b }: SolverLine, point: SolverPoint, at: ValueOf): Measured {
  const measureTo =
    (side: number): Measure =>
    (valueOf, slopes) => {
      const x = valueOf(b.x) - valueOf(a.x);
      const y = valueOf(b.y) - valueOf(a.y);
      const toX = valueOf(point.x) - valueOf(a.x);
      const toY = valueOf(point.y) - valueOf(a.y);
      const length = Math.sqrt(x * x + y * y) || SHORTEST;
      const acrossX = (-y / length) * side;
      const acrossY = (x / length) * side;
      const share = (x * toX + y * toY) / length ** 2;
      setSlopes(slopes, 0, acrossX, acrossY);
      setSlopes(slopes, 1, acrossX * (share - 1), acrossY * (share - 1));
      setSlopes(slopes, 2, -acrossX * share, -acrossY * share);
      return acrossX * toX + acrossY * toY;
    };
  const side = measureTo(1)(at, unread) < 0 ? -1 : 1;
  const measure = measureTo(side);
  return { unknowns: [point.x, point.y, a.x, a.y, b.x, b.y], measure, drawn: measure(at, unread) };
}

/** A sum of what is measured, each times its factor. */
export function together(...parts: readonly (readonly [part: Measured, times: number])[]): Measured {
  const unknowns = parts.flatMap(([part]) => part.unknowns);
  // Each writes its slopes to the start, from where they move to their place: so the last one comes first.
  const lastFirst = parts.toReversed();
  const measure: Measure = (valueOf, slopes) => {
    let [sum, place] = [0, unknowns.length];
    for (const [part, times] of lastFirst) {
      const count = part.unknowns.length;
      place -= count;
      sum += part.measure(valueOf, slopes) * times;
      for (let i = count - 1; i >= 0; i--) slopes[place + i] = (slopes[i] ?? 0) * times;
    }
    return sum;
  };
  return { unknowns, measure, drawn: parts.reduce((sum, [part, times]) => sum + part.drawn * times, 0) };
}

/** The angle between two lines, from how they were drawn. */
export const turnedFrom = (line: SolverLine, other: SolverLine, at: ValueOf): Measured =>
  together([turnOf(line, at), 1], [turnOf(other, at), -1]);
