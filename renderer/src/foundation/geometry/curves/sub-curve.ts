/*
 * Cuts a stretch out of a curve or turns its direction round, keeping its kind. Lines are rebuilt
 * from points, arcs and ellipses from start angle and sweep, and chains piece by piece. A cut
 * chain holds at least one piece, if need be one that stays at a single point.
 */
import { bezierSubSegment } from "./bezier.ts";
import type { BezierSegment } from "./bezier.ts";
import { curvePoint, isClosedCurve, type Curve2D } from "./curve.ts";

/** The part from `t0` to `t1`; on a closed curve `t1` may pass 1 and run on from the start. */
export function curveSegment(curve: Curve2D, t0: number, t1: number): Curve2D {
  if (curve.kind === "line") return { kind: "line", a: curvePoint(curve, t0), b: curvePoint(curve, t1) };
  if (curve.kind !== "bezier") {
    return { ...curve, a0: curve.a0 + curve.sweep * t0, sweep: curve.sweep * (t1 - t0) };
  }
  // On a closed chain, 0.875 to 1.125 becomes 0.875 to 1 followed by 0 to 0.125; an open one is
  // clamped at its ends.
  const segs =
    t1 > 1 + 1e-12 && isClosedCurve(curve)
      ? [...segmentsBetween(curve.segs, t0, 1), ...segmentsBetween(curve.segs, 0, t1 - 1)]
      : segmentsBetween(curve.segs, t0, t1);
  if (segs.length > 0) return { kind: "bezier", segs };
  const point = curvePoint(curve, t0);
  return { kind: "bezier", segs: [[point, point]] };
}

function segmentsBetween(segments: readonly BezierSegment[], t0: number, t1: number): BezierSegment[] {
  // With four pieces, 0.125 to 0.625 becomes 0.5 to 2.5: half of the first, all of the second and
  // half of the third.
  const from = Math.min(Math.max(t0, 0), 1) * segments.length;
  const to = Math.min(Math.max(t1, 0), 1) * segments.length;
  const first = Math.floor(from);
  return segments.slice(first, Math.ceil(to)).flatMap((segment, i) => {
    const s0 = Math.max(0, from - first - i);
    const s1 = Math.min(1, to - first - i);
    // Drops slivers that rounding leaves at a joint.
    return s1 - s0 > 1e-12 ? [bezierSubSegment(segment, s0, s1)] : [];
  });
}

/** The same curve, travelled the other way. */
export function reverseCurve(curve: Curve2D): Curve2D {
  if (curve.kind === "line") return { kind: "line", a: curve.b, b: curve.a };
  if (curve.kind !== "bezier") return { ...curve, a0: curve.a0 + curve.sweep, sweep: -curve.sweep };
  return { kind: "bezier", segs: curve.segs.toReversed().map((segment) => segment.toReversed()) };
}
