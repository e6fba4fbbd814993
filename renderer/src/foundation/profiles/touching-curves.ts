import { closestApproach, runAlongside } from "../curves/closest-approach.ts";
import { curveParameterOf } from "../curves/closest-point.ts";
import type { CurveIntersection } from "../curves/curve-intersection.ts";
import { curvePoint, type Curve2D } from "../curves/curve.ts";
import { intersectCurves } from "../curves/intersect-curves.ts";
import { clamp01, inExtendedRange, wrapClosed } from "../curves/parameter-range.ts";
import { dist2 } from "../math/vec2.ts";

import type { BoundaryCurve } from "./boundary-curves.ts";

type Meeting = Pick<CurveIntersection, "t1" | "t2">;

/**
 * Where two curves meet. Rounding turns the one place where curves touch into two crossings beside it; those move to
 * the place where the tangents are parallel, if the curves really meet there.
 */
export function meetingsOf(first: BoundaryCurve, second: BoundaryCurve, tolerance: number): Meeting[] {
  const meetings = intersectCurves(first.curve, second.curve, tolerance);
  if (runTogether(first.curve, second.curve, tolerance)) {
    // A circle drawn twice gets one vertex, so that the copy is found like any other.
    return first.closed && second.closed ? [startOf(first, second)] : meetings;
  }
  return meetings.map((meeting) => touchNear(first, second, meeting, tolerance) ?? meeting);
}

/** Two lines never touch in passing, and neither do parts of one circle. */
function runTogether(first: Curve2D, second: Curve2D, tolerance: number): boolean {
  if (first.kind === "line") return second.kind === "line";
  if (first.kind !== "arc" || second.kind !== "arc") return false;
  return dist2(first.c, second.c) < tolerance && Math.abs(first.r - second.r) < tolerance;
}

const startOf = (first: BoundaryCurve, second: BoundaryCurve): Meeting => ({
  t1: 0,
  t2: curveParameterOf(second.curve, curvePoint(first.curve, 0)),
});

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
