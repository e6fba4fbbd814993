import { dist2 } from "#foundation/basics/math/vec2.ts";
import { runAlongside } from "#foundation/geometry/curves/closest-approach.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { endsOnCurve } from "#foundation/geometry/curves/ends-on-curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";

import type { BoundaryCurve } from "./boundary-curves.ts";
import { endsBeforeTouch, settleTouches, type Meeting } from "./touching-curves.ts";

/** Where two curves divide each other. */
export function meetingsOf(first: BoundaryCurve, second: BoundaryCurve, tolerance: number): readonly Meeting[] {
  const crossings = intersectCurves(first.curve, second.curve, tolerance);
  if (first.curve.kind === "line" && second.curve.kind === "line") {
    return overlapOfLines(first, second, tolerance) ?? crossings;
  }
  if (onOneCircle(first.curve, second.curve, tolerance)) {
    // A circle drawn twice gets one vertex, so that the copy is found like any other.
    return first.closed && second.closed ? [startOf(first, second)] : crossings;
  }
  const ends = endsBeforeTouch(first, second, endTouches(first, second, tolerance));
  return settleTouches(first, second, [...crossings, ...ends], tolerance);
}

/** Lines that are parallel but for rounding would cross anywhere along their common stretch; its ends are what counts. */
function overlapOfLines(first: BoundaryCurve, second: BoundaryCurve, tolerance: number): Meeting[] | undefined {
  if (!runAlongside(first.curve, second.curve, 0, 0)) return undefined;
  const ends = endTouches(first, second, tolerance);
  const places = ends.map(({ t1 }) => t1 * first.length);
  return Math.max(...places) - Math.min(...places) > 10 * tolerance ? ends : undefined;
}

/** The ends of either curve that lie on the other. */
const endTouches = (first: BoundaryCurve, second: BoundaryCurve, tolerance: number): Meeting[] => [
  ...endsOnCurve(first.curve, second.curve, tolerance).map(({ end, t }) => ({ t1: end, t2: t })),
  ...endsOnCurve(second.curve, first.curve, tolerance).map(({ end, t }) => ({ t1: t, t2: end })),
];

function onOneCircle(first: Curve2D, second: Curve2D, tolerance: number): boolean {
  if (first.kind !== "arc" || second.kind !== "arc") return false;
  return dist2(first.c, second.c) < tolerance && Math.abs(first.r - second.r) < tolerance;
}

const startOf = (first: BoundaryCurve, second: BoundaryCurve): Meeting => ({
  t1: 0,
  t2: curveParameterOf(second.curve, curvePoint(first.curve, 0)),
});
