/*
 * Chooses a solver by the kinds of the two curves and keeps each result in the caller's order,
 * with t1 on the first curve and t2 on the second.
 */
import type { CurveIntersection } from "./curve-intersection.ts";
import { INTERSECTION_TOLERANCE, type Curve2D } from "./curve.ts";
import { intersectGeneral } from "./general-meetings.ts";
import { intersectArcArc, intersectLineArc, intersectLineLine } from "./line-and-arc-meetings.ts";

/** Where two curves meet, touches within the tolerance included; lines and arcs are solved in closed form. */
export function intersectCurves(
  first: Curve2D,
  second: Curve2D,
  tolerance = INTERSECTION_TOLERANCE,
): CurveIntersection[] {
  if (first.kind === "line") {
    if (second.kind === "line") return intersectLineLine(first, second, tolerance);
    if (second.kind === "arc") return intersectLineArc(first, second, tolerance);
  }
  if (first.kind === "arc") {
    if (second.kind === "arc") return intersectArcArc(first, second, tolerance);
    if (second.kind === "line") {
      // The solver takes the line first, so its parameters are swapped back.
      return intersectLineArc(second, first, tolerance).map(({ t1, t2, point }) => ({ t1: t2, t2: t1, point }));
    }
  }
  // Reached as soon as either curve is neither a line nor an arc, even if the other is one.
  return intersectGeneral(first, second, tolerance);
}
