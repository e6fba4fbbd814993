import { DEGREE } from "#foundation/basics/math/angles.ts";
import { angleOf, directionAt } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dist2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { polylineLength, spansBetween } from "#foundation/geometry/curves/polyline.ts";
import { fitCircle2D } from "#foundation/geometry/triangles/fit-circle.ts";
import { distanceToSegment } from "#view/picking/ray-picks.ts";

/** Positions in the order in which they were drawn. */
export type Stroke = readonly Vec2[];

/** A negative index counts from the end, and one beyond it from the start. The stroke isn't empty. */
export const sampleAt = (stroke: Stroke, index: number): Vec2 => stroke.at(index % stroke.length) ?? [0, 0];

export const meanOf = (points: Stroke): Vec2 => scale2(points.reduce(add2, [0, 0]), 1 / points.length);

/** So many points at equal distances along the stroke. */
export function resampleStroke(stroke: Stroke, count: number): Stroke {
  const step = polylineLength(stroke) / (count - 1);
  const points = stroke.slice(0, 1);
  if (count < 2 || step === 0) return points;
  let walked = 0;
  for (const { from, to, length } of spansBetween(stroke)) {
    while (points.length < count - 1 && points.length * step <= walked + length) {
      points.push(mixPoints(from, to, (points.length * step - walked) / length));
    }
    walked += length;
  }
  return [...points, sampleAt(stroke, -1)];
}

export interface FittedLine {
  readonly point: Vec2;
  /** A unit vector, from the first position towards the last. */
  readonly dir: Vec2;
  readonly maxDeviation: number;
}

export function fitLine(points: Stroke): FittedLine {
  const point = meanOf(points);
  const centred = points.map((position) => sub2(position, point));
  // Squared as complex numbers, opposite directions add up instead of cancelling.
  const doubled = meanOf(centred.map(([x, y]) => [x * x - y * y, 2 * x * y]));
  const axis = directionAt(angleOf(doubled) / 2);
  const dir = dot2(axis, sub2(sampleAt(points, -1), sampleAt(points, 0))) < 0 ? scale2(axis, -1) : axis;
  return { point, dir, maxDeviation: Math.max(...centred.map((offset) => Math.abs(cross2(dir, offset)))) };
}

export const footOnFit = ({ point, dir }: FittedLine, position: Vec2): Vec2 =>
  add2(point, scale2(dir, dot2(dir, sub2(position, point))));

export interface FittedCircle {
  readonly centre: Vec2;
  readonly radius: number;
  /** The root mean square of the points' distances from the circle. */
  readonly rms: number;
}

export function fitCircle(points: Stroke): FittedCircle | null {
  const circle = fitCircle2D(points);
  if (!circle) return null;
  const squares = points.reduce((sum, point) => sum + (dist2(point, circle.centre) - circle.radius) ** 2, 0);
  return { ...circle, rms: Math.sqrt(squares / points.length) };
}

/** The rising indices of the points without which the stroke would change by more than the tolerance. */
export function simplifyStroke(stroke: Stroke, tolerance: number): readonly number[] {
  if (stroke.length < 3) return [...stroke.keys()];
  const kept = [0, stroke.length - 1];
  const ranges: (readonly [first: number, last: number])[] = [[0, stroke.length - 1]];
  for (let range = ranges.pop(); range; range = ranges.pop()) {
    const [first, last] = range;
    let [farthest, greatest] = [-1, tolerance];
    for (let index = first + 1; index < last; index++) {
      const distance = distanceToSegment(sampleAt(stroke, index), sampleAt(stroke, first), sampleAt(stroke, last));
      if (distance > greatest) [farthest, greatest] = [index, distance];
    }
    if (farthest < 0) continue;
    kept.push(farthest);
    ranges.push([first, farthest], [farthest, last]);
  }
  return kept.toSorted((a, b) => a - b);
}

/** In degrees from one direction to another, positive from +x towards +y. */
const turnBetween = (from: Vec2, to: Vec2): number => angleOf([dot2(from, to), cross2(from, to)]) / DEGREE;

export const angleBetween = (from: Vec2, to: Vec2): number => Math.abs(turnBetween(from, to));

/** In degrees, by how much the way bends at `at`. */
export const turnAt = (before: Vec2, at: Vec2, after: Vec2): number => angleBetween(sub2(at, before), sub2(after, at));

/** One for each inner point. */
export const turnAnglesDeg = (points: Stroke): readonly number[] =>
  points.slice(1, -1).map((point, index) => turnAt(sampleAt(points, index), point, sampleAt(points, index + 2)));

export type StrokeAxis = "horizontal" | "vertical" | null;

export function axisAlignment([x, y]: Vec2, toleranceDeg: number): StrokeAxis {
  const slope = angleOf([Math.abs(x), Math.abs(y)]) / DEGREE;
  const limit = toleranceDeg + 1e-9;
  if (slope <= limit) return "horizontal";
  return 90 - slope <= limit ? "vertical" : null;
}

/** In degrees, how far the stroke goes round a centre, and how much of its way it goes back. */
export function windingAbout(stroke: Stroke, centre: Vec2): { readonly sweep: number; readonly backwards: number } {
  const steps = spansBetween(stroke).map(({ from, to }) => turnBetween(sub2(from, centre), sub2(to, centre)));
  const sweep = steps.reduce((sum, step) => sum + step, 0);
  return { sweep, backwards: steps.reduce((sum, step) => sum + (step * sweep < 0 ? Math.abs(step) : 0), 0) };
}
