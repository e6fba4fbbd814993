import { add2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverCircle, SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

import type { Measure, Measured, Spot, Term } from "./drawing.ts";

/** More unknowns than any trait names: two equal steps in a row of slots name 24. */
export const MOST_TERMS = 64;

/** Millimetres. */
export const SHORTEST = 1e-6;

/** For the slopes that aren't asked for. */
const unread = new Float64Array(MOST_TERMS);

/** A single value, such as a radius. */
export const valueMeasured = (unknown: Unknown, at: ValueOf): Measured => sumMeasured([[unknown, 1]], at);

/** How far it is from one coordinate to another, or so many times that. */
export const stepBetween = (from: Unknown, to: Unknown, times = 1): readonly Term[] => [
  [from, -times],
  [to, times],
];

/** How far it is from one point to another along a direction. */
export const distanceAlong = ([x, y]: Vec2, from: SolverPoint, to: SolverPoint, at: ValueOf): Measured =>
  sumMeasured([...stepBetween(from.x, to.x, x), ...stepBetween(from.y, to.y, y)], at);

export const cornerSpot = ({ x, y }: SolverPoint, place: Vec2): Spot => ({
  place,
  along: (way) => [
    [x, way[0]],
    [y, way[1]],
  ],
});

/** Where an arc reaches farthest in a direction. */
export const rimSpot = ({ center, radius }: SolverCircle, out: Vec2, at: ValueOf): Spot => ({
  place: add2([at(center.x), at(center.y)], scale2(out, at(radius))),
  along: (way) => [
    [center.x, way[0]],
    [center.y, way[1]],
    [radius, dot2(out, way)],
  ],
});

/** How far it is from one spot to another along a direction. */
export const distanceBetween = (from: Spot, to: Spot, along: Vec2, at: ValueOf): Measured =>
  sumMeasured([...from.along(scale2(along, -1)), ...to.along(along)], at, dot2(along, sub2(to.place, from.place)));

/** Their sum, which may be drawn as more or less: by as much as what doesn't count, such as the radius of a hole. */
export function sumMeasured(terms: readonly Term[], at: ValueOf, drawn?: number): Measured {
  let rest = 0;
  const measure: Measure = (valueOf, slopes) => {
    let [sum, place] = [rest, 0];
    // It runs so often that even taking the terms apart would show.
    for (const term of terms) {
      sum += term[1] * valueOf(term[0]);
      slopes[place++] = term[1];
    }
    return sum;
  };
  const sum = measure(at, unread);
  if (drawn !== undefined) rest = drawn - sum;
  return { unknowns: terms.map(([unknown]) => unknown), measure, drawn: drawn ?? sum };
}

type Sum = readonly [terms: readonly Term[], drawn: number];

/** The larger of two sums, of which the second names nothing that the first doesn't. */
export function largerSum([terms, drawn]: Sum, [others, otherDrawn]: Sum, at: ValueOf): Measured {
  const [one, other] = [sumMeasured(terms, at, drawn), sumMeasured(others, at, otherDrawn)];
  const places = others.map(([unknown]) => one.unknowns.indexOf(unknown));
  const measure: Measure = (valueOf, slopes) => {
    const sum = other.measure(valueOf, unread);
    const larger = one.measure(valueOf, slopes);
    if (!(sum > larger)) return larger;
    slopes.fill(0, 0, terms.length);
    others.forEach(([, factor], i) => {
      const place = places[i] ?? 0;
      slopes[place] = (slopes[place] ?? 0) + factor;
    });
    return sum;
  };
  return { unknowns: one.unknowns, measure, drawn };
}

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

/** Along the coordinates of a point: of the first, second... of those that are measured. */
function setSlopes(slopes: Float64Array, point: number, x: number, y: number): void {
  slopes[2 * point] = x;
  slopes[2 * point + 1] = y;
}

/** How far a point is from a line. Beyond the line it is less than nothing. */
export function distanceFrom({ a, b }: SolverLine, point: SolverPoint, at: ValueOf): Measured {
  const toTheLeft: Measure = (valueOf, slopes) => {
    const x = valueOf(b.x) - valueOf(a.x);
    const y = valueOf(b.y) - valueOf(a.y);
    const toX = valueOf(point.x) - valueOf(a.x);
    const toY = valueOf(point.y) - valueOf(a.y);
    const length = Math.sqrt(x * x + y * y) || SHORTEST;
    const share = (x * toX + y * toY) / length ** 2;
    setSlopes(slopes, 0, -y / length, x / length);
    setSlopes(slopes, 1, ((1 - share) * y) / length, ((share - 1) * x) / length);
    setSlopes(slopes, 2, (share * y) / length, (-share * x) / length);
    return (x * toY - y * toX) / length;
  };
  const drawn = toTheLeft(at, unread);
  const measured = { unknowns: [point.x, point.y, a.x, a.y, b.x, b.y], measure: toTheLeft, drawn };
  return drawn < 0 ? together([measured, -1]) : measured;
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
