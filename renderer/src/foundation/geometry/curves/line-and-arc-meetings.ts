/*
 * Solves lines and arcs against each other in closed form. Each solver finds candidate places on
 * the unbounded lines or full circles, then keeps those within both curves. The tolerance is a
 * distance, so it is divided by a curve's length before it is compared with a parameter, and
 * accepted parameters are clamped to [0, 1]. Lines along one another and arcs of one circle share
 * a whole stretch, of which only the ends are reported.
 */
import { add2, cross2, dist2, dot2, length2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { curveParameterOf } from "./closest-point.ts";
import type { CurveIntersection } from "./curve-intersection.ts";
import { curvePoint, isClosedCurve, type ArcCurve, type LineCurve } from "./curve.ts";
import { clamp01, inExtendedRange } from "./parameter-range.ts";

export function intersectLineLine(first: LineCurve, second: LineCurve, tolerance: number): CurveIntersection[] {
  const d1 = sub2(first.b, first.a);
  const d2 = sub2(second.b, second.a);
  const length1 = length2(d1);
  const length2nd = length2(d2);
  // Also keeps the divisions by length below away from zero.
  if (length1 < tolerance || length2nd < tolerance) return [];
  const between = sub2(second.a, first.a);
  const determinant = cross2(d1, d2);
  // Divided by both lengths, the determinant is the sine of the angle between the lines, so the
  // test for parallels does not depend on their size.
  if (Math.abs(determinant) < 1e-12 * length1 * length2nd) {
    const apart = Math.abs(cross2(between, d1)) / length1;
    return apart > tolerance ? [] : overlapEnds(first, second, tolerance / length1, tolerance / length2nd);
  }
  const t1 = cross2(between, d2) / determinant;
  const t2 = cross2(between, d1) / determinant;
  if (!inExtendedRange(t1, tolerance / length1) || !inExtendedRange(t2, tolerance / length2nd)) return [];
  return [{ t1: clamp01(t1), t2: clamp01(t2), point: curvePoint(first, clamp01(t1)) }];
}

/** Lines along one another meet where either of them ends. */
function overlapEnds(first: LineCurve, second: LineCurve, slack1: number, slack2: number): CurveIntersection[] {
  const found: CurveIntersection[] = [];
  // Each end of one line is paired with its place on the other. For [0, 0]–[10, 0] and [5, 0]–[15,
  // 0] the pairs are (0.5, 0), (1.5, 1), (0, -0.5) and (1, 0.5); the second and third fall outside
  // and drop out.
  const candidates = [
    [curveParameterOf(first, second.a), 0],
    [curveParameterOf(first, second.b), 1],
    [0, curveParameterOf(second, first.a)],
    [1, curveParameterOf(second, first.b)],
  ] as const;
  for (const [u1, u2] of candidates) {
    if (!inExtendedRange(u1, slack1) || !inExtendedRange(u2, slack2)) continue;
    const t1 = clamp01(u1);
    // Lines that meet end to end yield the same place from both sides.
    if (found.some((other) => Math.abs(other.t1 - t1) <= slack1)) continue;
    found.push({ t1, t2: clamp01(u2), point: curvePoint(first, t1) });
  }
  return found;
}

export function intersectLineArc(line: LineCurve, arc: ArcCurve, tolerance: number): CurveIntersection[] {
  const along = sub2(line.b, line.a);
  const length = length2(along);
  if (length < tolerance) return [];
  const direction = scale2(along, 1 / length);
  const fromCentre = sub2(line.a, arc.c);
  const projection = dot2(fromCentre, direction);
  // With distances measured from the line's start, the circle is met at -projection ± the root of
  // this value.
  let discriminant = projection * projection - (dot2(fromCentre, fromCentre) - arc.r * arc.r);
  const touches = Math.abs(Math.abs(cross2(fromCentre, direction)) - arc.r) < tolerance;
  if (touches) discriminant = Math.max(0, discriminant);
  if (discriminant < 0) return [];
  const root = Math.sqrt(discriminant);
  const distances = root < tolerance ? [-projection] : [-projection - root, -projection + root];
  return distances.flatMap((distance) => {
    if (!inExtendedRange(distance / length, tolerance / length)) return [];
    const t1 = clamp01(distance / length);
    const point = curvePoint(line, t1);
    const t2 = arcParameterWithin(arc, point, tolerance);
    return t2 === undefined ? [] : [{ t1, t2, point }];
  });
}

/** The parameter of a point near the arc's circle; nothing when it lies beyond an end of the arc. */
export function arcParameterWithin(arc: ArcCurve, point: Vec2, tolerance: number): number | undefined {
  const t = curveParameterOf(arc, point);
  if (isClosedCurve(arc)) return t;
  // Capped at 1, so an arc shorter than the tolerance does not get an unbounded slack.
  const slack = tolerance / Math.max(tolerance, arc.r * Math.abs(arc.sweep));
  return inExtendedRange(t, slack) ? clamp01(t) : undefined;
}

export function intersectArcArc(first: ArcCurve, second: ArcCurve, tolerance: number): CurveIntersection[] {
  const apart = dist2(first.c, second.c);
  const points =
    apart < tolerance ? sharedCircleEnds(first, second, tolerance) : circleMeetings(first, second, apart, tolerance);
  const found: CurveIntersection[] = [];
  for (const point of points) {
    const t1 = arcParameterWithin(first, point, tolerance);
    const t2 = arcParameterWithin(second, point, tolerance);
    if (t1 === undefined || t2 === undefined) continue;
    // Arcs of one circle that share an end produce it twice. Points from circles that cross are
    // already distinct.
    if (apart < tolerance && found.some((other) => dist2(other.point, point) < tolerance)) continue;
    found.push({ t1, t2, point });
  }
  return found;
}

/** Arcs of one circle meet where either of them ends; circles about one centre otherwise never do. */
function sharedCircleEnds(first: ArcCurve, second: ArcCurve, tolerance: number): Vec2[] {
  if (Math.abs(first.r - second.r) >= tolerance) return [];
  // Two full circles have no ends and so yield nothing. Ends are collected unchecked; the caller
  // drops those that lie off the other arc.
  return [second, first].flatMap((arc) => (isClosedCurve(arc) ? [] : [curvePoint(arc, 0), curvePoint(arc, 1)]));
}

/**
 * Divides by the distance between the centres, so the caller must rule out a shared centre first.
 */
function circleMeetings(first: ArcCurve, second: ArcCurve, apart: number, tolerance: number): Vec2[] {
  // Too far apart to touch, or one circle wholly inside the other.
  if (apart > first.r + second.r + tolerance || apart < Math.abs(first.r - second.r) - tolerance) return [];
  // How far from the first centre the line through both meetings crosses the line of centres. For
  // two radii of 5 with centres 6 apart this is 3, and the meetings lie 4 to either side of it.
  const along = (first.r * first.r - second.r * second.r + apart * apart) / (2 * apart);
  // Circles that only touch within the tolerance can make the difference negative.
  const aside = Math.sqrt(Math.max(0, first.r * first.r - along * along));
  const direction = scale2(sub2(second.c, first.c), 1 / apart);
  const middle = add2(first.c, scale2(direction, along));
  if (aside < tolerance) return [middle];
  const left: Vec2 = [-direction[1] * aside, direction[0] * aside];
  return [add2(middle, left), sub2(middle, left)];
}
