import { dist2 } from "#foundation/basics/math/vec2.ts";
import { closestApproach, runAlongside } from "#foundation/geometry/curves/closest-approach.ts";
import type { CurveIntersection } from "#foundation/geometry/curves/curve-intersection.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { clamp01, inExtendedRange, wrapClosed } from "#foundation/geometry/curves/parameter-range.ts";

import type { BoundaryCurve } from "./boundary-curves.ts";

/** A place on two curves. */
export type Meeting = Pick<CurveIntersection, "t1" | "t2">;

// Once their points are rounded, curves that touch do so not at all, or cross twice. Without care that would lose
// regions, or rename them, since the small piece in between has another curve on its edge.

/** Moves the two crossings beside a touch to the touch itself, where the tangents are parallel. */
export function settleTouches(
  first: BoundaryCurve,
  second: BoundaryCurve,
  meetings: readonly Meeting[],
  tolerance: number,
): readonly Meeting[] {
  const found = meetings.map((meeting) => ({ meeting, touch: touchNear(first, second, meeting, tolerance) }));
  const isAtEnd = ({ t1, t2 }: Meeting): boolean =>
    (!first.closed && Math.min(t1, 1 - t1) * first.length <= 10 * tolerance) ||
    (!second.closed && Math.min(t2, 1 - t2) * second.length <= 10 * tolerance);
  // Where a curve ends on the other beside their touch, further curves may go on from that end.
  if (found.some(({ meeting, touch }) => touch && isAtEnd(meeting) && !isAtEnd(touch))) return meetings;

  const isSame = (one: Meeting, other: Meeting): boolean => {
    const apart = Math.abs(one.t1 - other.t1);
    return (first.closed ? Math.min(apart, 1 - apart) : apart) * first.length <= 10 * tolerance;
  };
  return found.map(({ meeting, touch }) => {
    if (!touch || isSame(touch, meeting)) return touch ?? meeting;
    // A crossing without its twin on the other side is a real one, unless a curve ends in between.
    const hasTwin = found.some((other) => other.meeting !== meeting && other.touch && isSame(touch, other.touch));
    const twin = { t1: 2 * touch.t1 - meeting.t1, t2: 2 * touch.t2 - meeting.t2 };
    return hasTwin || isBeyondAnEnd(first, second, twin) ? touch : meeting;
  });
}

/** The place where the tangents are parallel, if the curves run alongside at a meeting and meet there as well. */
function touchNear(
  first: BoundaryCurve,
  second: BoundaryCurve,
  meeting: Meeting,
  tolerance: number,
): Meeting | undefined {
  if (!runAlongside(first.curve, second.curve, meeting.t1, meeting.t2)) return undefined;
  const nearest = closestApproach(first.curve, second.curve, meeting.t1, meeting.t2);
  if (!nearest) return undefined;
  const t1 = placeOn(first, nearest[0], tolerance);
  const t2 = placeOn(second, nearest[1], tolerance);
  if (t1 === undefined || t2 === undefined) return undefined;
  return dist2(curvePoint(first.curve, t1), curvePoint(second.curve, t2)) < tolerance ? { t1, t2 } : undefined;
}

function placeOn({ closed, length }: BoundaryCurve, t: number, tolerance: number): number | undefined {
  if (closed) return wrapClosed(t);
  return inExtendedRange(t, tolerance / length) ? clamp01(t) : undefined;
}

/** Of the ends that lie on the other curve those that stop just before a touch, as a belt around a wheel may. */
export const endsBeforeTouch = (
  first: BoundaryCurve,
  second: BoundaryCurve,
  ends: readonly Meeting[],
): readonly Meeting[] =>
  ends.filter((end) => {
    const nearest = closestApproach(first.curve, second.curve, end.t1, end.t2);
    return nearest !== undefined && isBeyondAnEnd(first, second, { t1: nearest[0], t2: nearest[1] });
  });

const isBeyondAnEnd = (first: BoundaryCurve, second: BoundaryCurve, { t1, t2 }: Meeting): boolean =>
  (!first.closed && (t1 < 0 || t1 > 1)) || (!second.closed && (t2 < 0 || t2 > 1));
