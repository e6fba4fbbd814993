import { angleOf, directionAt } from "#foundation/basics/math/direction.ts";
import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { FULL_TURN, normalizeAngle, type ArcCurve, type LineCurve } from "#foundation/geometry/curves/curve.ts";

import type { DrawingPolyline } from "./drawing-entity.ts";

const ANGLE_TOLERANCE = 1e-9;

export const isWholeTurn = (sweep: number): boolean => Math.abs(sweep) >= FULL_TURN - ANGLE_TOLERANCE;

/** Counter-clockwise, in (0, 2π]: from an angle to itself is once around. */
export function sweepBetween(start: number, end: number): number {
  const sweep = normalizeAngle(end - start);
  return sweep < ANGLE_TOLERANCE ? FULL_TURN : sweep;
}

export const pointOnCircle = (center: Vec2, radius: number, angle: number): Vec2 =>
  add2(center, scale2(directionAt(angle), radius));

/** The arc from a to b that turns by four times the arctangent of the bulge. */
function bulgeArc(a: Vec2, b: Vec2, bulge: number): ArcCurve {
  const chord = sub2(b, a);
  const towardsCenter = scale2([-chord[1], chord[0]], (1 / bulge - bulge) / 4);
  const c = add2(add2(a, scale2(chord, 0.5)), towardsCenter);
  return { kind: "arc", c, r: dist2(c, a), a0: angleOf(sub2(a, c)), sweep: 4 * angleOf([1, bulge]) };
}

/** Files hold rounding noise where a segment is straight; so flat an arc has no centre that numbers could tell. */
const STRAIGHT_BULGE = 1e-9;

export interface PolylineSegment extends LineCurve {
  /** Where the way from a to b is not straight. */
  readonly arc: ArcCurve | null;
}

export const polylineSegments = ({ points, bulges, closed }: DrawingPolyline): readonly PolylineSegment[] =>
  (closed ? points : points.slice(0, -1)).map((a, index) => {
    const b = points[(index + 1) % points.length] ?? a;
    const bulge = bulges[index] ?? 0;
    return { kind: "line", a, b, arc: Math.abs(bulge) > STRAIGHT_BULGE ? bulgeArc(a, b, bulge) : null };
  });
