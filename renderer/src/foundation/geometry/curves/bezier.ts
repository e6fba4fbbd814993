import type { Box2, Vec2 } from "#foundation/basics/math/vec2.ts";

/** The control points of one Bezier piece: 2 make it straight, 3 quadratic, 4 cubic. */
export type BezierSegment = readonly Vec2[];

// One edit evaluates these hundreds of thousands of times: up to four control points are written out, and vectors are
// read by index, which engines run several times faster than destructuring.

const NOWHERE: Vec2 = [0, 0];

/** Exactly `a` at 0 and `b` at 1, so that neighbouring pieces share their joint to the last bit. */
const mix = (a: number, b: number, s: number): number => (s === 1 ? b : a + (b - a) * s);

const mix3 = (a: number, b: number, c: number, s: number): number => mix(mix(a, b, s), mix(b, c, s), s);

const mix4 = (a: number, b: number, c: number, d: number, s: number): number =>
  mix(mix3(a, b, c, s), mix3(b, c, d, s), s);

export const mixPoints = (a: Vec2, b: Vec2, s: number): Vec2 => [mix(a[0], b[0], s), mix(a[1], b[1], s)];

/** One level of de Casteljau's scheme: a list that is one point shorter. */
function mixNeighbours(points: BezierSegment, s: number): Vec2[] {
  const level: Vec2[] = [];
  let previous: Vec2 | undefined;
  for (const point of points) {
    if (previous) level.push(mixPoints(previous, point, s));
    previous = point;
  }
  return level;
}

/** The control points of the derivative. */
function differences(points: BezierSegment): Vec2[] {
  const degree = points.length - 1;
  const result: Vec2[] = [];
  let previous: Vec2 | undefined;
  for (const point of points) {
    if (previous) result.push([degree * (point[0] - previous[0]), degree * (point[1] - previous[1])]);
    previous = point;
  }
  return result;
}

export function bezierPoint(points: BezierSegment, s: number): Vec2 {
  const a = points[0];
  const b = points[1];
  const c = points[2];
  const d = points[3];
  if (!a) return NOWHERE;
  if (!b) return a;
  if (!c) return mixPoints(a, b, s);
  if (!d) return [mix3(a[0], b[0], c[0], s), mix3(a[1], b[1], c[1], s)];
  if (points.length > 4) return bezierPoint(mixNeighbours(points, s), s);
  return [mix4(a[0], b[0], c[0], d[0], s), mix4(a[1], b[1], c[1], d[1], s)];
}

export function bezierDerivative(points: BezierSegment, s: number): Vec2 {
  const a = points[0];
  const b = points[1];
  const c = points[2];
  const d = points[3];
  if (!a || !b) return NOWHERE;
  if (!c) return [b[0] - a[0], b[1] - a[1]];
  if (!d) return [2 * mix(b[0] - a[0], c[0] - b[0], s), 2 * mix(b[1] - a[1], c[1] - b[1], s)];
  if (points.length > 4) return bezierPoint(differences(points), s);
  return [3 * mix3(b[0] - a[0], c[0] - b[0], d[0] - c[0], s), 3 * mix3(b[1] - a[1], c[1] - b[1], d[1] - c[1], s)];
}

export function bezierSecondDerivative(points: BezierSegment, s: number): Vec2 {
  const a = points[0];
  const b = points[1];
  const c = points[2];
  const d = points[3];
  if (!a || !b || !c) return NOWHERE;
  if (!d) return [2 * (c[0] - b[0] - (b[0] - a[0])), 2 * (c[1] - b[1] - (b[1] - a[1]))];
  if (points.length > 4) return bezierDerivative(differences(points), s);
  return [
    6 * mix(c[0] - b[0] - (b[0] - a[0]), d[0] - c[0] - (c[0] - b[0]), s),
    6 * mix(c[1] - b[1] - (b[1] - a[1]), d[1] - c[1] - (c[1] - b[1]), s),
  ];
}

/** The parts before and after `s`, both of the same degree as the whole. */
export function splitBezier(points: BezierSegment, s: number): [left: Vec2[], right: Vec2[]] {
  const left: Vec2[] = [];
  const right: Vec2[] = [];
  for (let level = points; ; level = mixNeighbours(level, s)) {
    const first = level[0];
    const last = level.at(-1);
    if (!first || !last) return [left, right.toReversed()];
    left.push(first);
    right.push(last);
  }
}

export function bezierSubSegment(points: BezierSegment, s0: number, s1: number): BezierSegment {
  const upToEnd = s1 >= 1 ? points : splitBezier(points, s1)[0];
  return s0 <= 0 ? upToEnd : splitBezier(upToEnd, s1 >= 1 ? s0 : s0 / s1)[1];
}

/** Encloses the control points and so the curve, but not tightly. */
export function controlPointBox(segments: readonly BezierSegment[]): Box2 {
  let minX = Infinity;
  let minY = Infinity;
  let maxX = -Infinity;
  let maxY = -Infinity;
  for (const segment of segments) {
    for (const point of segment) {
      minX = Math.min(minX, point[0]);
      minY = Math.min(minY, point[1]);
      maxX = Math.max(maxX, point[0]);
      maxY = Math.max(maxY, point[1]);
    }
  }
  return [minX, minY, maxX, maxY];
}
