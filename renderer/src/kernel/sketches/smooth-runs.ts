import { dist2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { BezierSegment } from "#foundation/geometry/curves/bezier.ts";

/** The cosine between directions that count as one. */
const SMOOTH = 1 - 1e-6;

/**
 * Splits a chain of pieces at its corners: each run becomes one edge, and each corner an edge of the body that can be
 * rounded. A straight piece always is a run of its own, so that the face on it is a plane.
 */
export function smoothRuns(pieces: readonly BezierSegment[]): readonly (readonly BezierSegment[])[] {
  const runs: BezierSegment[][] = [];
  let last: BezierSegment | undefined;
  for (const piece of pieces) {
    const run = runs.at(-1);
    if (run && last && last.length > 2 && piece.length > 2 && isSmoothJoint(last, piece)) run.push(piece);
    else runs.push([piece]);
    last = piece;
  }
  return runs;
}

const isSmoothJoint = (before: BezierSegment, after: BezierSegment): boolean =>
  dot2(leavingDirection(before.toReversed()), leavingDirection(after)) < -SMOOTH;

/** Towards the first control point that stands apart from the first. */
function leavingDirection([start, ...others]: BezierSegment): Vec2 {
  const next = start && others.find((point) => length2(sub2(point, start)) > 1e-12);
  return start && next ? normalize2(sub2(next, start)) : [0, 0];
}

/** The four control points of the same piece as a cubic. */
export function asCubic(piece: BezierSegment): readonly [Vec2, Vec2, Vec2, Vec2] {
  const [a = [0, 0], b = a, c, d] = piece;
  if (!c) return [a, between(a, b, 1 / 3), between(a, b, 2 / 3), b];
  return d ? [a, b, c, d] : [a, between(a, b, 2 / 3), between(c, b, 2 / 3), c];
}

const between = (a: Vec2, b: Vec2, share: number): Vec2 => [a[0] + (b[0] - a[0]) * share, a[1] + (b[1] - a[1]) * share];

/** How far the spans of neighbouring pieces may stray from their lengths for the sake of an even speed. */
const MAX_STRETCH = 16;

/**
 * Knots at which the speed along the run doesn't jump. With evenly spaced ones the run would be smooth to the eye only:
 * the library refuses to offset such a surface, and so to shell the body.
 */
export function evenSpeedKnots(run: readonly BezierSegment[]): readonly number[] {
  const knots = [0];
  let knot = 0;
  let speed = 1;
  for (const [a, b, c, d] of run.map(asCubic)) {
    const length = dist2(a, b) + dist2(b, c) + dist2(c, d);
    const even = dist2(a, b) / speed;
    const span = even * MAX_STRETCH > length && even < length * MAX_STRETCH ? even : length;
    speed = dist2(c, d) / span;
    knot += span;
    knots.push(knot);
  }
  return knots;
}
