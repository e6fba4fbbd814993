import type { BezierSegment } from "#foundation/geometry/curves/bezier.ts";
import { beziersToBSpline } from "#foundation/geometry/curves/bspline.ts";
import type { SplineEntity } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "./composer.ts";

/** A control spline exactly along the pieces, between the points that stand at their ends. */
export function splineAlong(
  composer: SketchComposer,
  id: string,
  pieces: readonly BezierSegment[],
  [start, end]: readonly [start: string, end: string],
): SplineEntity {
  const { poles, knots, degree } = beziersToBSpline(pieces);
  const inner = poles.slice(1, -1).map((pole) => composer.addPoint(pole));
  return { id, kind: "spline", mode: "control", points: [start, ...inner, end], degree, knots };
}
