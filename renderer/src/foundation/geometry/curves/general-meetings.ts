import { add2, cross2, dist2, dot2, length2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { boxesOverlap } from "./boxes-overlap.ts";
import { closestApproach, runAlongside } from "./closest-approach.ts";
import { closestPointOnCurve } from "./closest-point.ts";
import type { CurveIntersection } from "./curve-intersection.ts";
import { curveCurvature, curveDerivative, curvePoint, curveTangent, type Curve2D } from "./curve.ts";
import { endsOnCurve } from "./ends-on-curve.ts";
import { clamp01, inExtendedRange, wrapClosed, wrapParameter } from "./parameter-range.ts";
import { sampledCurve, type Chord, type SampledCurve } from "./sampled-curve.ts";

/** How far past their ends chords may cross: the curves bulge out from them. */
const CHORD_SLACK = 0.25;
/** The sine of the angle below which curves may touch, or cross twice, between two samples. */
const SHALLOW = 0.3;
/** How far past the end of an open curve a search may step. */
const END_SLACK = 0.05;

/** Works for any two curves: ends that touch the other curve first, then their crossings and touches in between. */
export function intersectGeneral(first: Curve2D, second: Curve2D, tolerance: number): CurveIntersection[] {
  const sampled1 = sampledCurve(first);
  const sampled2 = sampledCurve(second);
  if (!boxesOverlap(sampled1.bounds, sampled2.bounds, tolerance)) return [];

  const found: CurveIntersection[] = [];
  const accept = (u1: number, u2: number, isEnd: boolean): void => {
    const t1 = parameterOn(sampled1, u1, tolerance);
    const t2 = parameterOn(sampled2, u2, tolerance);
    if (t1 === undefined || t2 === undefined) return;
    const point = curvePoint(first, t1);
    if (dist2(point, curvePoint(second, t2)) > 10 * tolerance) return;
    if (found.some((other) => dist2(other.point, point) <= 10 * tolerance)) return;
    // Copies of one curve meet everywhere: only the ends of their common stretch count, or any one place on a closed one.
    const alike = !isEnd && runAlongside(first, second, t1, t2) && !closestApproach(first, second, t1, t2);
    if (alike && found.some((other) => staysOn(first, second, t1, other.t1, tolerance))) return;
    found.push({ t1, t2, point });
  };

  for (const { end, t } of endsOnCurve(first, second, tolerance)) accept(end, t, true);
  for (const { end, t } of endsOnCurve(second, first, tolerance)) accept(t, end, true);
  for (const [one, other] of closeChords(sampled1, sampled2, tolerance)) {
    for (const [u1, u2] of meetingsNear(first, second, one, other, tolerance)) accept(u1, u2, false);
  }
  return found;
}

/** Whether the first curve keeps to the second between two of its places. */
function staysOn(first: Curve2D, second: Curve2D, from: number, to: number, tolerance: number): boolean {
  let span = to - from;
  if (sampledCurve(first).closed) span -= Math.round(span);
  return [0.25, 0.5, 0.75].every((part) => {
    const t = wrapParameter(first, from + part * span);
    return closestPointOnCurve(second, curvePoint(first, t)).distance < tolerance;
  });
}

/** Curves alongside one another may touch, or cross twice, between two samples, where their polylines keep apart. */
function shallowMeetings(
  first: Curve2D,
  second: Curve2D,
  start1: number,
  start2: number,
  tolerance: number,
): [number, number][] {
  const nearest = closestApproach(first, second, start1, start2);
  if (!nearest) return [];
  const [t1, t2] = nearest;
  const gap = sub2(curvePoint(second, t2), curvePoint(first, t1));
  const d1 = curveDerivative(first, t1);
  const d2 = curveDerivative(second, t2);
  // A curve of no length, or one that stands still at its end, has no direction to go aside in.
  if (length2(d1) === 0 || length2(d2) === 0) return length2(gap) <= tolerance ? [nearest] : [];
  const sameWay = Math.sign(dot2(d1, d2));
  const bend = curveCurvature(first, t1) - sameWay * curveCurvature(second, t2);
  const aside = Math.sqrt(Math.max(0, (2 * cross2(d1, gap)) / length2(d1) / bend));
  if (!(aside > 5 * tolerance)) return length2(gap) <= tolerance ? [nearest] : [];
  return [-aside, aside].map((distance) =>
    refineIntersection(first, second, t1 + distance / length2(d1), t2 + (sameWay * distance) / length2(d2)),
  );
}

/** The place on the curve itself; nothing when `t` lies further than the tolerance beyond an end. */
function parameterOn({ closed, length }: SampledCurve, t: number, tolerance: number): number | undefined {
  if (closed) return wrapClosed(t);
  return inExtendedRange(t, tolerance / Math.max(tolerance, length)) ? clamp01(t) : undefined;
}

/** Pairs of chords between which the curves may meet. */
function closeChords(first: SampledCurve, second: SampledCurve, tolerance: number): [one: Chord, other: Chord][] {
  const sizes = [first.bounds, second.bounds].flatMap(([minX, minY, maxX, maxY]) => [maxX - minX, maxY - minY]);
  const margin = Math.max(tolerance, 0.001 * Math.max(...sizes));
  const others = second.chords.filter(({ box }) => boxesOverlap(box, first.bounds, margin));
  const close: [Chord, Chord][] = [];
  for (const one of first.chords) {
    if (!boxesOverlap(one.box, second.bounds, margin)) continue;
    for (const other of others) if (boxesOverlap(one.box, other.box, margin)) close.push([one, other]);
  }
  return close;
}

function meetingsNear(
  first: Curve2D,
  second: Curve2D,
  one: Chord,
  other: Chord,
  tolerance: number,
): [t1: number, t2: number][] {
  const determinant = cross2(one.along, other.along);
  const between = sub2(other.from, one.from);
  const s1 = cross2(between, other.along) / determinant;
  const s2 = cross2(between, one.along) / determinant;
  const meetings: [number, number][] = [];
  if (inExtendedRange(s1, CHORD_SLACK) && inExtendedRange(s2, CHORD_SLACK)) {
    const refined = refineIntersection(first, second, parameterAt(one, clamp01(s1)), parameterAt(other, clamp01(s2)));
    if (!almostTouches(first, second, refined, tolerance)) meetings.push(refined);
  }
  if (Math.abs(determinant) > SHALLOW * length2(one.along) * length2(other.along)) return meetings;
  const t2 = nearestOn(other, pointOn(one, 0.5));
  const t1 = nearestOn(one, pointOn(other, t2));
  return [...meetings, ...shallowMeetings(first, second, parameterAt(one, t1), parameterAt(other, t2), tolerance)];
}

/** Curves that come very close without crossing would otherwise seem to cross somewhere beside the closest place. */
const almostTouches = (first: Curve2D, second: Curve2D, [t1, t2]: [number, number], tolerance: number): boolean =>
  Math.abs(cross2(curveTangent(first, t1), curveTangent(second, t2))) < SHALLOW &&
  dist2(curvePoint(first, t1), curvePoint(second, t2)) > 1e-5 * tolerance;

const pointOn = ({ from, along }: Chord, s: number): Vec2 => add2(from, scale2(along, s));

const nearestOn = ({ from, along }: Chord, point: Vec2): number =>
  clamp01(dot2(sub2(point, from), along) / dot2(along, along) || 0);

const parameterAt = ({ t0, t1 }: Chord, s: number): number => t0 + (t1 - t0) * s;

/** Back onto a closed curve, or to the neighbourhood of an open one. */
const hold = (t: number, { closed }: SampledCurve): number =>
  closed ? wrapClosed(t) : Math.min(Math.max(t, -END_SLACK), 1 + END_SLACK);

/** Newton's method on the gap between the curves; the caller judges whether it closed. */
export function refineIntersection(first: Curve2D, second: Curve2D, start1: number, start2: number): [number, number] {
  const sampled1 = sampledCurve(first);
  const sampled2 = sampledCurve(second);
  let [t1, t2] = [start1, start2];
  for (let step = 0; step < 25; step++) {
    const gap = sub2(curvePoint(first, t1), curvePoint(second, t2));
    if (length2(gap) < 1e-13) break;
    const d1 = curveDerivative(first, t1);
    const d2 = curveDerivative(second, t2);
    const determinant = cross2(d2, d1);
    if (Math.abs(determinant) < 1e-18) break;
    const step1 = cross2(gap, d2) / determinant;
    const step2 = cross2(gap, d1) / determinant;
    t1 = hold(t1 + step1, sampled1);
    t2 = hold(t2 + step2, sampled2);
    if (Math.abs(step1) + Math.abs(step2) < 1e-15) break;
  }
  return [t1, t2];
}
