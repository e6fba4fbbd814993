import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { mixPoints } from "./bezier.ts";
import type { BezierSegment } from "./bezier.ts";

const USUAL_DEGREE = 3;

/** The degree that a control spline of so many points really has. */
export const clampSplineDegree = (pointCount: number, degree = USUAL_DEGREE): number =>
  Math.max(1, Math.min(degree, pointCount - 1));

/** True for a rising list of the right length whose first and last values stand often enough to hold the ends. */
export function isClampedKnotVector(knots: readonly number[], pointCount: number, degree: number): boolean {
  const first = knots[0];
  const last = knots.at(-1);
  if (knots.length !== pointCount + degree + 1 || first === undefined || last === undefined) return false;
  let previous = first;
  for (const knot of knots) {
    if (!Number.isFinite(knot) || knot < previous) return false;
    previous = knot;
  }
  return first < last && knots[degree] === first && knots[pointCount] === last;
}

const uniformClampedKnots = (pointCount: number, degree: number): readonly number[] =>
  Array.from({ length: pointCount + degree + 1 }, (_, i) =>
    Math.min(Math.max((i - degree) / (pointCount - degree), 0), 1),
  );

/** True when the curve falls apart at an inner knot, because that stands more often than the degree. */
const isTorn = (knots: readonly number[], degree: number): boolean =>
  knots.some((knot, i) => knot === knots[i + degree] && knot !== knots[0] && knot !== knots.at(-1));

/**
 * The clamped B-spline over a control polygon as a chain of Bezier pieces, one for each span between different knots.
 * Without usable knots these are uniform.
 */
export function controlSplineBeziers(
  points: readonly Vec2[],
  degree = USUAL_DEGREE,
  givenKnots?: readonly number[],
): readonly BezierSegment[] {
  if (points.length < 2) return [];
  const p = clampSplineDegree(points.length, degree);
  const usable = givenKnots && isClampedKnotVector(givenKnots, points.length, p) && !isTorn(givenKnots, p);
  const knots = usable ? givenKnots : uniformClampedKnots(points.length, p);

  const pieces: BezierSegment[] = [];
  let joint = points[0];
  for (let span = p; span < points.length; span++) {
    const from = knots[span] ?? 0;
    const to = knots[span + 1] ?? 0;
    if (!joint || from === to) continue;
    const piece = [joint];
    for (let i = 1; i <= p; i++) piece.push(blossom(points, knots, p, span, from, to, i));
    joint = piece.at(-1);
    if (piece.some(([x, y]) => x !== piece[0]?.[0] || y !== piece[0]?.[1])) pieces.push(piece);
  }
  return pieces;
}

/**
 * The polar form of a span's polynomial, with `to` as `count` of its arguments and `from` as the rest: its values there
 * are the control points of the Bezier piece.
 */
function blossom(
  points: readonly Vec2[],
  knots: readonly number[],
  degree: number,
  span: number,
  from: number,
  to: number,
  count: number,
): Vec2 {
  let level = points.slice(span - degree, span + 1);
  for (let round = 1; round <= degree; round++) {
    const argument = round <= count ? to : from;
    const first = span - degree + round;
    level = level.slice(1).map((point, i) => {
      const low = knots[first + i] ?? 0;
      const high = knots[first + i + degree - round + 1] ?? 1;
      return mixPoints(level[i] ?? point, point, (argument - low) / (high - low));
    });
  }
  return level[0] ?? [0, 0];
}
