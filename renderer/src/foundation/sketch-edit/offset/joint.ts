import { add2, dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import type { CurveIntersection } from "#foundation/geometry/curves/curve-intersection.ts";
import { curveLength } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint, curveTangent, type ArcCurve, type LineCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { curveSegment } from "#foundation/geometry/curves/sub-curve.ts";

import { extendedMeetings } from "../extended-meetings.ts";

import type { OffsetPiece } from "./offset-piece.ts";

/** Where a curve begins or ends: outside 0 to 1 when it runs on. */
export interface CurveEnd {
  readonly t: number;
  readonly point: Vec2;
}

/** The end of one curve and the start of the next: at the same point unless there is a gap between them. */
export interface Joint {
  readonly end: CurveEnd;
  readonly start: CurveEnd;
}

export const looseEnds = (first: OffsetPiece, second: OffsetPiece): Joint => ({
  end: { t: 1, point: curvePoint(first, 1) },
  start: { t: 0, point: curvePoint(second, 0) },
});

/**
 * Cuts two neighbours back to where they cross, or lets them run on to where they meet. Around a tip so sharp that they
 * never do there stays a gap. Nothing when one of them vanishes between its neighbours.
 */
export function joinCurves(first: OffsetPiece, second: OffsetPiece): Joint | undefined {
  const loose = looseEnds(first, second);
  const { end, start } = loose;
  if (dist2(end.point, start.point) < 1e-6 || isSmooth(first, second)) {
    return { end, start: { t: 0, point: end.point } };
  }
  const joint = crossingOfSplines(first, second) ?? extendedJoint(first, second, loose);
  if (joint) return joint;
  const overlap = dot2(sub2(start.point, end.point), curveTangent(first, 1)) < 0;
  return overlap ? undefined : loose;
}

/**
 * Projected outlines have seven digits. A line and an arc that touch in them may miss each other once they are offset,
 * or cross far from where they should.
 */
const isSmooth = (first: OffsetPiece, second: OffsetPiece): boolean =>
  dist2(curveTangent(first, 1), curveTangent(second, 0)) < 1e-3;

/** The crossing that cuts off least. */
function crossingOfSplines(first: OffsetPiece, second: OffsetPiece): Joint | undefined {
  if (isExact(first) && isExact(second)) return undefined;
  const crossings = first === second ? selfCrossings(first) : intersectCurves(first, second);
  const [nearest] = crossings
    .filter(({ t1, t2 }) => t1 - t2 > 1e-6)
    .toSorted((one, other) => other.t1 - other.t2 - (one.t1 - one.t2));
  return nearest && { end: { t: nearest.t1, point: nearest.point }, start: { t: nearest.t2, point: nearest.point } };
}

/** A closed spline with a corner crosses itself next to that: the second half crosses the first. */
function selfCrossings(curve: OffsetPiece): readonly CurveIntersection[] {
  if (curve.kind !== "bezier") return [];
  const middle = Math.ceil(curve.segs.length / 2) / curve.segs.length;
  const crossings = intersectCurves(curveSegment(curve, middle, 1), curveSegment(curve, 0, middle));
  return crossings.map(({ t1, t2, point }) => ({ t1: middle + (1 - middle) * t1, t2: middle * t2, point }));
}

/** Splines run on straight; lines and arcs may also be cut back to where their whole lines and circles meet. */
function extendedJoint(first: OffsetPiece, second: OffsetPiece, { end, start }: Joint): Joint | undefined {
  const leaving = curveTangent(first, 1);
  const arriving = curveTangent(second, 0);
  const detour = (point: Vec2) => dist2(end.point, point) + dist2(point, start.point);
  const isAhead = (point: Vec2) =>
    dot2(sub2(point, end.point), leaving) >= 0 && dot2(sub2(start.point, point), arriving) >= 0;
  const [point] = extendedMeetings(
    isExact(first) ? first : { kind: "line", a: end.point, b: add2(end.point, leaving) },
    isExact(second) ? second : { kind: "line", a: start.point, b: add2(start.point, arriving) },
  )
    .filter((meeting) => (isExact(first) && isExact(second)) || isAhead(meeting))
    .toSorted((one, other) => detour(one) - detour(other));
  if (!point) return undefined;
  return {
    end: {
      t: isExact(first) ? curveParameterOf(first, point) : 1 + dist2(end.point, point) / curveLength(first),
      point,
    },
    start: {
      t: isExact(second) ? curveParameterOf(second, point) : -dist2(point, start.point) / curveLength(second),
      point,
    },
  };
}

const isExact = (curve: OffsetPiece): curve is LineCurve | ArcCurve => curve.kind !== "bezier";
