import { vecAdd, vecCross, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";

import { edgePoint } from "./edge-points.ts";

/** Of an edge that runs along a circle; null when the edge's polyline is too coarse to tell. */
export function circleCentre({ curve, segments }: Pick<ResultEdge, "curve" | "segments">): Vec3 | null {
  const count = segments.length / 3;
  if (curve !== "circle" || count < 6) return null;
  const start = edgePoint(segments, 0);
  const a = vecSub(edgePoint(segments, Math.floor(count / 3)), start);
  const b = vecSub(edgePoint(segments, Math.floor((2 * count) / 3)), start);
  const axis = vecCross(a, b);
  const squared = vecDot(axis, axis);
  if (squared < 1e-12) return null;
  const towards = vecAdd(vecScale(vecCross(axis, a), vecDot(b, b)), vecScale(vecCross(b, axis), vecDot(a, a)));
  return vecAdd(start, vecScale(towards, 1 / (2 * squared)));
}
