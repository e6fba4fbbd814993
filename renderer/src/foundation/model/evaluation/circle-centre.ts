import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints } from "#foundation/geometry/circle-through-points.ts";

import { edgePoint } from "./edge-points.ts";
import type { ResultEdge } from "./result-body.ts";

/** Of an edge that runs along a circle; null when the edge's polyline is too coarse to tell. */
export function circleCentre({ curve, segments }: Pick<ResultEdge, "curve" | "segments">): Vec3 | null {
  const count = segments.length / 3;
  if (curve !== "circle" || count < 6) return null;
  const third = (number: number): Vec3 => edgePoint(segments, Math.floor((number * count) / 3));
  return circleThroughPoints(third(0), third(1), third(2))?.center ?? null;
}
