import { closestPointOnCurve } from "./closest-point.ts";
import { curvePoint, isClosedCurve, type Curve2D } from "./curve.ts";

/** The ends of a curve that lie on another one, each with its parameter there. */
export function endsOnCurve(curve: Curve2D, other: Curve2D, tolerance: number): { end: 0 | 1; t: number }[] {
  if (isClosedCurve(curve)) return [];
  return ([0, 1] as const).flatMap((end) => {
    const { t, distance } = closestPointOnCurve(other, curvePoint(curve, end));
    return distance < tolerance ? [{ end, t }] : [];
  });
}
