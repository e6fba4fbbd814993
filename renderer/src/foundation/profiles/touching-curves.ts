import { closestApproach, runAlongside } from "../curves/closest-approach.ts";
import { closestPointOnCurve, curveParameterOf } from "../curves/closest-point.ts";
import type { CurveIntersection } from "../curves/curve-intersection.ts";
import { curvePoint, type Curve2D } from "../curves/curve.ts";
import { intersectCurves } from "../curves/intersect-curves.ts";
import { clamp01, inExtendedRange, wrapClosed } from "../curves/parameter-range.ts";
import { dist2 } from "../math/vec2.ts";

import type { BoundaryCurve } from "./boundary-curves.ts";

type Meeting = Pick<CurveIntersection, "t1" | "t2">;

/**
 * Where two curves divide each other. Curves that touch do so in one place and not at all, or in two, once their points
 * are rounded; here the touch is found again, so that rounding neither loses a region nor renames one.
 */
export function meetingsOf(first: BoundaryCurve, second: BoundaryCurve, tolerance: number): Meeting[] {
  const crossings = intersectCurves(first.curve, second.curve, tolerance);
  if (first.curve.kind === "line" && second.curve.kind === "line") {
    return overlapOfLines(first, second, tolerance) ?? crossings;
  }
  if (onOneCircle(first.curve, second.curve, tolerance)) {
    // A circle drawn twice gets one vertex, so that the copy is found like any other.
    return first.closed && second.closed ? [startOf(first, second)] : crossings;
  }
  const meetings = [...crossings, ...endsJustBefore(first, second, tolerance)];
  const touches = meetings.map((meeting) => touchNear(first, second, meeting, tolerance));
  return meetings.map((meeting, i) => {
    const touch = touches[i];
    if (!touch || near(first, touch, meeting, tolerance)) return touch ?? meeting;
    // One touch makes two crossings, on either side of it, unless a curve ends in between.
    const isPair = touches.some((other, k) => other && k !== i && near(first, touch, other, tolerance));
    const mirrored = { t1: 2 * touch.t1 - meeting.t1, t2: 2 * touch.t2 - meeting.t2 };
    return isPair || isBeyondAnEnd(first, second, mirrored) ? touch : meeting;
  });
}

/** Lines that are parallel but for rounding would cross anywhere along their common stretch; its ends are what counts. */
function overlapOfLines(first: BoundaryCurve, second: BoundaryCurve, tolerance: number): Meeting[] | undefined {
  if (!runAlongside(first.curve, second.curve, 0, 0)) return undefined;
  const ends = endTouches(first, second, tolerance);
  return ends.some((one) => ends.some((other) => !near(first, one, other, tolerance))) ? ends : undefined;
}

function onOneCircle(first: Curve2D, second: Curve2D, tolerance: number): boolean {
  if (first.kind !== "arc" || second.kind !== "arc") return false;
  return dist2(first.c, second.c) < tolerance && Math.abs(first.r - second.r) < tolerance;
}

const startOf = (first: BoundaryCurve, second: BoundaryCurve): Meeting => ({
  t1: 0,
  t2: curveParameterOf(second.curve, curvePoint(first.curve, 0)),
});

/** The place where the tangents are parallel, if the curves run alongside at a meeting and meet there as well. */
function touchNear(
  first: BoundaryCurve,
  second: BoundaryCurve,
  { t1: near1, t2: near2 }: Meeting,
  tolerance: number,
): Meeting | undefined {
  if (!runAlongside(first.curve, second.curve, near1, near2)) return undefined;
  const [u1, u2] = closestApproach(first.curve, second.curve, near1, near2) ?? [];
  const t1 = placeOn(first, u1, tolerance);
  const t2 = placeOn(second, u2, tolerance);
  if (t1 === undefined || t2 === undefined) return undefined;
  return dist2(curvePoint(first.curve, t1), curvePoint(second.curve, t2)) < tolerance ? { t1, t2 } : undefined;
}

function placeOn({ closed, length }: BoundaryCurve, t: number | undefined, tolerance: number): number | undefined {
  if (t === undefined) return undefined;
  if (closed) return wrapClosed(t);
  return inExtendedRange(t, tolerance / length) ? clamp01(t) : undefined;
}

function near({ closed, length }: BoundaryCurve, one: Meeting, other: Meeting, tolerance: number): boolean {
  const apart = Math.abs(one.t1 - other.t1);
  return (closed ? Math.min(apart, 1 - apart) : apart) * length <= 10 * tolerance;
}

/** Ends that lie on the other curve and stop just before they would touch it, as those of a belt around two wheels may. */
function endsJustBefore(first: BoundaryCurve, second: BoundaryCurve, tolerance: number): Meeting[] {
  return endTouches(first, second, tolerance).filter(({ t1: near1, t2: near2 }) => {
    const [t1, t2] = closestApproach(first.curve, second.curve, near1, near2) ?? [];
    return t1 !== undefined && t2 !== undefined && isBeyondAnEnd(first, second, { t1, t2 });
  });
}

const isBeyondAnEnd = (first: BoundaryCurve, second: BoundaryCurve, { t1, t2 }: Meeting): boolean =>
  (!first.closed && (t1 < 0 || t1 > 1)) || (!second.closed && (t2 < 0 || t2 > 1));

/** The ends of either curve that lie on the other. */
const endTouches = (first: BoundaryCurve, second: BoundaryCurve, tolerance: number): Meeting[] => [
  ...endsOn(first, second, tolerance).map(({ end, t }) => ({ t1: end, t2: t })),
  ...endsOn(second, first, tolerance).map(({ end, t }) => ({ t1: t, t2: end })),
];

function endsOn({ closed, curve }: BoundaryCurve, other: BoundaryCurve, tolerance: number) {
  if (closed) return [];
  return [0, 1].flatMap((end) => {
    const { t, distance } = closestPointOnCurve(other.curve, curvePoint(curve, end));
    return distance < tolerance ? [{ end, t }] : [];
  });
}
