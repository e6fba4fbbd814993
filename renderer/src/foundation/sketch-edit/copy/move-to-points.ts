/*
 * Rebuilds a curve of any kind with each of its point ids replaced by what `pointFor` returns. The
 * rest, the id included, is carried over, and the curve passed in stays unchanged. There is no
 * default case, so a new kind of curve needs its own here.
 */
import type { CurveEntity } from "#foundation/model/sketch/sketch.ts";

/** The curve built on other points: those that take the place of its own. */
export function moveToPoints(curve: CurveEntity, pointFor: (id: string) => string): CurveEntity {
  switch (curve.kind) {
    case "line":
      return { ...curve, a: pointFor(curve.a), b: pointFor(curve.b) };
    case "circle":
      return { ...curve, center: pointFor(curve.center) };
    case "arc":
      return { ...curve, center: pointFor(curve.center), start: pointFor(curve.start), end: pointFor(curve.end) };
    case "ellipse":
      return { ...curve, center: pointFor(curve.center), major: pointFor(curve.major), minor: pointFor(curve.minor) };
    case "ellipticArc":
      return {
        ...curve,
        center: pointFor(curve.center),
        major: pointFor(curve.major),
        minor: pointFor(curve.minor),
        start: pointFor(curve.start),
        end: pointFor(curve.end),
      };
    // The order of the points is kept. Either end handle may be absent, and then it stays absent
    // in its own place of the pair.
    case "spline": {
      const points = curve.points.map(pointFor);
      if (!curve.handles) return { ...curve, points };
      const [start, end] = curve.handles;
      return { ...curve, points, handles: [start && pointFor(start), end && pointFor(end)] };
    }
    case "text":
      return { ...curve, anchor: pointFor(curve.anchor) };
  }
}
