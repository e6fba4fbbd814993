/*
 * Finds where two plane curves of any kinds meet, as a parameter on each and a point. Sampled
 * polylines supply rough starting pairs, Newton's method on the true curves sharpens them, and one
 * filter then drops pairs that lie off a curve, don't coincide or repeat a point already found.
 * The samples are cached by curve object, so a curve must not be changed in place once it has been
 * searched.
 */
import { cross2, dist2, length2, sub2, type Vec2 } from "../math/vec2.ts";

import { boxesOverlap } from "./boxes-overlap.ts";
import { closestPointOnCurve } from "./closest-point.ts";
import type { CurveIntersection } from "./curve-intersection.ts";
import { curveDerivative, curvePoint, type Box2, type Curve2D } from "./curve.ts";
import { clamp01, inExtendedRange, wrapClosed } from "./parameter-range.ts";
import { sampledCurve, type SampledCurve } from "./sampled-curve.ts";

/** How far a search may step past the end of an open curve, or a polyline's crossing past its segment. */
const OVERSHOOT = 0.05;

/** Works for any two curves: ends that touch the other curve first, then the crossings of their polylines, refined. */
export function intersectGeneral(first: Curve2D, second: Curve2D, tolerance: number): CurveIntersection[] {
  const sampled1 = sampledCurve(first);
  const sampled2 = sampledCurve(second);
  if (!boxesOverlap(sampled1.bounds, sampled2.bounds, tolerance)) return [];

  const found: CurveIntersection[] = [];
  const offer = (u1: number, u2: number): void => {
    const t1 = parameterOn(sampled1, u1, tolerance);
    const t2 = parameterOn(sampled2, u2, tolerance);
    if (t1 === undefined || t2 === undefined) return;
    const point = curvePoint(first, t1);
    // Refinement can stop with the curves still apart, so a pair counts only if both curves put it
    // at nearly the same place.
    if (dist2(point, curvePoint(second, t2)) > 10 * tolerance) return;
    // Neighbouring segments both report a crossing near the sample they share, and refinement
    // leads both to one point.
    if (found.some((other) => dist2(other.point, point) <= 10 * tolerance)) return;
    found.push({ t1, t2, point });
  };

  // Ends go first because the first point found at a place wins: a crossing refined to almost 1
  // then gives way to the exact end.
  for (const { end, t } of endTouches(first, sampled1, second, tolerance)) offer(end, t);
  for (const { end, t } of endTouches(second, sampled2, first, tolerance)) offer(t, end);
  for (const [u1, u2] of polylineCrossings(sampled1, sampled2, tolerance)) {
    offer(...refineIntersection(first, second, u1, u2));
  }
  return found;
}

/** The place on the curve itself; nothing when `t` lies further than the tolerance beyond an end. */
function parameterOn({ closed, length }: SampledCurve, t: number, tolerance: number): number | undefined {
  if (closed) return wrapClosed(t);
  // The tolerance is a length, so it is divided by the curve's length to become a share of the
  // parameter: 1e-6 on a length of 100 allows 1e-8. The maximum keeps a curve without length from
  // dividing by zero.
  return inExtendedRange(t, tolerance / Math.max(tolerance, length)) ? clamp01(t) : undefined;
}

function endTouches(curve: Curve2D, { closed }: SampledCurve, other: Curve2D, tolerance: number) {
  if (closed) return [];
  return [0, 1].flatMap((end) => {
    const { t, distance } = closestPointOnCurve(other, curvePoint(curve, end));
    return distance < tolerance ? [{ end, t }] : [];
  });
}

interface PolylineSegment {
  readonly from: Vec2;
  readonly along: Vec2;
  readonly box: Box2;
  readonly t0: number;
  readonly t1: number;
}

function polylineCrossings(first: SampledCurve, second: SampledCurve, tolerance: number): [number, number][] {
  const sizes = [first.bounds, second.bounds].flatMap(([minX, minY, maxX, maxY]) => [maxX - minX, maxY - minY]);
  // Chords cut inside a bend, so curves that touch may have polylines that don't. A circle of
  // radius 10 in 64 chords lies up to 0.012 outside them; its box is 20 wide, which gives a margin
  // of at least 0.02.
  const margin = Math.max(tolerance, 0.001 * Math.max(...sizes));
  const others = segmentsNear(second, first.bounds, margin);
  const crossings: [number, number][] = [];
  for (const one of segmentsNear(first, second.bounds, margin)) {
    for (const other of others) {
      if (!boxesOverlap(one.box, other.box, margin)) continue;
      const determinant = cross2(one.along, other.along);
      // Parallel segments, or one without length, have no single crossing to divide for.
      if (Math.abs(determinant) < 1e-18) continue;
      const between = sub2(other.from, one.from);
      // Solves from + s1 · along for both segments at once; crossing with the other's direction
      // removes its share. From (0, 0) along (2, 0) and from (1, -1) along (0, 2) the determinant
      // is 4 and both shares are 2 / 4, the middle of each.
      const s1 = cross2(between, other.along) / determinant;
      const s2 = cross2(between, one.along) / determinant;
      if (!inExtendedRange(s1, OVERSHOOT) || !inExtendedRange(s2, OVERSHOOT)) continue;
      crossings.push([parameterAt(one, clamp01(s1)), parameterAt(other, clamp01(s2))]);
    }
  }
  return crossings;
}

/**
 * Only a first guess, as a curve needn't run evenly between two samples.
 */
const parameterAt = ({ t0, t1 }: PolylineSegment, s: number): number => t0 + (t1 - t0) * s;

function segmentsNear({ parameters, points }: SampledCurve, bounds: Box2, margin: number): PolylineSegment[] {
  const segments: PolylineSegment[] = [];
  for (let i = 1; i < points.length; i++) {
    const [from, to, t0, t1] = [points[i - 1], points[i], parameters[i - 1], parameters[i]];
    if (!from || !to || t0 === undefined || t1 === undefined) continue;
    const box: Box2 = [
      Math.min(from[0], to[0]),
      Math.min(from[1], to[1]),
      Math.max(from[0], to[0]),
      Math.max(from[1], to[1]),
    ];
    if (boxesOverlap(box, bounds, margin)) segments.push({ from, along: sub2(to, from), box, t0, t1 });
  }
  return segments;
}

/** Newton's method on the gap between the curves; the caller judges whether it closed. */
export function refineIntersection(first: Curve2D, second: Curve2D, start1: number, start2: number): [number, number] {
  const { closed: closed1 } = sampledCurve(first);
  const { closed: closed2 } = sampledCurve(second);
  // A closed curve goes round past its seam; an open one is held near its ends, so that one wild
  // step can't carry the search far away.
  const hold = (t: number, closed: boolean): number =>
    closed ? wrapClosed(t) : Math.min(Math.max(t, -OVERSHOOT), 1 + OVERSHOOT);
  let [t1, t2] = [start1, start2];
  for (let step = 0; step < 25; step++) {
    const gap = sub2(curvePoint(first, t1), curvePoint(second, t2));
    if (length2(gap) < 1e-13) break;
    const d1 = curveDerivative(first, t1);
    const d2 = curveDerivative(second, t2);
    const determinant = cross2(d2, d1);
    // Where the tangents are parallel no step can be solved for, so the pair stays as it is and
    // may still be close enough for the caller.
    if (Math.abs(determinant) < 1e-18) break;
    // Each step solves gap + step1 · d1 - step2 · d2 = 0, crossed with d2 for the first and with
    // d1 for the second. The determinant takes d2 before d1, which absorbs the minus sign.
    const step1 = cross2(gap, d2) / determinant;
    const step2 = cross2(gap, d1) / determinant;
    t1 = hold(t1 + step1, closed1);
    t2 = hold(t2 + step2, closed2);
    if (Math.abs(step1) + Math.abs(step2) < 1e-15) break;
  }
  return [t1, t2];
}
