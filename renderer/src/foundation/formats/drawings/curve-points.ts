/*
 * Evaluates the ellipses and splines of a drawing and turns them into points. Sampling spaces the
 * points evenly by parameter, while flattening halves each piece until its chord lies close enough
 * to the curve. Both end in the same two point functions, and both hand back a spline's given
 * points where its knots and control points don't fit together.
 */
import { directionAt } from "#foundation/basics/math/direction.ts";
import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { basisAt } from "#foundation/geometry/curves/spline-basis.ts";

import { isWholeTurn, sweepBetween } from "./arcs.ts";
import type { DrawingEllipse, DrawingSpline } from "./drawing-entity.ts";

type DrawingCurve = DrawingEllipse | DrawingSpline;

/** The most that CAD programs write; a point costs the square of it. */
const MAX_DEGREE = 25;
/**
 * Bounds the work at 2^10 = 1024 chords for each starting piece; at that depth a chord is taken
 * even if the curve still strays from it.
 */
const MAX_HALVINGS = 10;

/**
 * The major axis turned a quarter counter-clockwise and shortened: a major of (2, 0) with a ratio
 * of 0.5 gives (0, 1).
 */
export const minorAxis = ({ major, ratio }: DrawingEllipse): Vec2 => [-major[1] * ratio, major[0] * ratio];

/**
 * A span of a full turn or more is caught first; wrapped into one turn, 0 to slightly over 2π
 * would shrink to a sliver. An end before the start runs on through zero.
 */
export const ellipseSweep = ({ start, end }: DrawingEllipse): number =>
  end > start && isWholeTurn(end - start) ? FULL_TURN : sweepBetween(start, end);

export function ellipsePoint(ellipse: DrawingEllipse, t: number): Vec2 {
  const [cos, sin] = directionAt(t);
  return add2(ellipse.center, add2(scale2(ellipse.major, cos), scale2(minorAxis(ellipse), sin)));
}

/** Whether its control points and knots make a curve. */
export const isValidSpline = ({ degree, controlPoints, knots }: DrawingSpline): boolean =>
  Number.isInteger(degree) &&
  degree >= 1 &&
  degree <= MAX_DEGREE &&
  controlPoints.length > degree &&
  knots.length === controlPoints.length + degree + 1;

/**
 * Weighted mean of the control points that `basisAt` finds at work here; missing weights count as
 * 1. Basis values of 0.5 each, weights 1 and 3 and poles at x = 0 and 4 give 6 / 2 = 3.
 */
export function nurbsPoint({ degree, controlPoints, knots, weights }: DrawingSpline, t: number): Vec2 {
  const { first, values } = basisAt(knots, degree, t);
  let [x, y, total] = [0, 0, 0];
  for (const [index, value] of values.entries()) {
    const weight = value * (weights?.[first + index] ?? 1);
    const [poleX, poleY] = controlPoints[first + index] ?? [0, 0];
    x += weight * poleX;
    y += weight * poleY;
    total += weight;
  }
  return [x / total, y / total];
}

const pointAt = (curve: DrawingCurve, t: number): Vec2 =>
  curve.kind === "ellipse" ? ellipsePoint(curve, t) : nurbsPoint(curve, t);

/**
 * Gives `count` + 1 values. The last is `to` itself, free of the rounding that could carry it past
 * the end of the curve.
 */
const evenSteps = (from: number, to: number, count: number): readonly number[] =>
  Array.from({ length: count + 1 }, (_, step) => (step === count ? to : from + ((to - from) * step) / count));

const ellipseSteps = (ellipse: DrawingEllipse, count: number): readonly number[] =>
  evenSteps(ellipse.start, ellipse.start + ellipseSweep(ellipse), count);

const givenPoints = ({ fitPoints, controlPoints }: DrawingSpline): readonly Vec2[] =>
  fitPoints.length > 0 ? fitPoints : controlPoints;

/** Points at even parameters: `density` for each full turn, or for each span. */
export function sampleDrawingCurve(curve: DrawingCurve, density: number): readonly Vec2[] {
  if (curve.kind === "ellipse") {
    const count = Math.max(8, Math.ceil((density * ellipseSweep(curve)) / FULL_TURN));
    return ellipseSteps(curve, count).map((t) => ellipsePoint(curve, t));
  }
  if (!isValidSpline(curve)) return givenPoints(curve);
  const { degree, controlPoints, knots } = curve;
  // A spline has as many spans as control points less its degree: 7 points of degree 3 at a
  // density of 10 make 4 × 10 = 40 steps.
  const count = Math.max(16, density * (controlPoints.length - degree));
  return evenSteps(knots[degree] ?? 0, knots[controlPoints.length] ?? 0, count).map((t) => nurbsPoint(curve, t));
}

/** A polyline that stays within the tolerance of the curve. */
export function flattenDrawingCurve(curve: DrawingCurve, tolerance: number): readonly Vec2[] {
  if (curve.kind === "spline" && !isValidSpline(curve)) return givenPoints(curve);
  // Eight pieces keep a full ellipse from starting with a chord between two equal points. A spline
  // starts from its distinct knots, since a repeated knot would make a piece of no length.
  const breaks =
    curve.kind === "ellipse"
      ? ellipseSteps(curve, 8)
      : [...new Set(curve.knots.slice(curve.degree, curve.controlPoints.length + 1))];
  const follow = (from: number, to: number, halvings: number): readonly Vec2[] => {
    const chord = { kind: "line", a: pointAt(curve, from), b: pointAt(curve, to) } as const;
    const strays = (share: number): boolean => {
      const point = pointAt(curve, from + (to - from) * share);
      return closestPointOnCurve(chord, point).distance > tolerance;
    };
    // The quarters are tested along with the middle because an S-shaped piece can cross its chord
    // halfway. Only the end is returned, as the start is already the last point of the piece
    // before.
    if (halvings === MAX_HALVINGS || ![0.5, 0.25, 0.75].some(strays)) return [chord.b];
    const middle = (from + to) / 2;
    return [...follow(from, middle, halvings + 1), ...follow(middle, to, halvings + 1)];
  };
  return breaks.flatMap((t, index) => (index === 0 ? [pointAt(curve, t)] : follow(breaks[index - 1] ?? t, t, 0)));
}
