import { sumOf, type Term } from "../drawing/terms.ts";
import { SHORTEST } from "../least-change/prices.ts";
import { MOST_TERMS, type Measure, type Measured } from "../least-change/trait.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

const coordinatesOf = (points: readonly SolverPoint[]): readonly Unknown[] => points.flatMap(({ x, y }) => [x, y]);

/** For the slopes that aren't asked for. */
const unread = new Float64Array(MOST_TERMS);

const measured = (unknowns: readonly Unknown[], measure: Measure, at: ValueOf): Measured => ({
  unknowns,
  measure,
  drawn: measure(at, unread),
});

/** Along the coordinates of a point: of the first, second... of those that are measured. */
function setSlopes(slopes: Float64Array, point: number, x: number, y: number): void {
  slopes[2 * point] = x;
  slopes[2 * point + 1] = y;
}

/** The sum of coordinates or radii, each times its factor. */
export const sumMeasured = (terms: readonly Term[], at: ValueOf): Measured => ({
  unknowns: terms.map(([unknown]) => unknown),
  measure: (valueOf, slopes) => sumOf(terms, valueOf, slopes),
  drawn: sumOf(terms, at),
});

export const lengthOf = ({ a, b }: SolverLine, at: ValueOf): Measured =>
  measured(
    coordinatesOf([a, b]),
    (valueOf, slopes) => {
      const x = valueOf(b.x) - valueOf(a.x);
      const y = valueOf(b.y) - valueOf(a.y);
      const length = Math.sqrt(x * x + y * y) || SHORTEST;
      setSlopes(slopes, 0, -x / length, -y / length);
      setSlopes(slopes, 1, x / length, y / length);
      return length;
    },
    at,
  );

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
  return { unknowns: coordinatesOf([a, b]), measure, drawn: 0 };
}

/** How far points are from a line on average. Beyond the line it is less than nothing. */
export function lineDistance(points: readonly SolverPoint[], { a, b }: SolverLine, at: ValueOf): Measured {
  const count = points.length;
  const measureTo =
    (side: number): Measure =>
    (valueOf, slopes) => {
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
  const unknowns = coordinatesOf([...points, a, b]);
  const left = measured(unknowns, measureTo(1), at);
  return left.drawn < 0 ? measured(unknowns, measureTo(-1), at) : left;
}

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
  return { unknowns, measure, drawn: parts.reduce((sum, [part, times]) => sum + part.drawn * times, 0) };
}
