import { vecDistance, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

/** In millimetres. */
const TOLERANCE = 0.001;

/** Whether a straight edge of the bodies runs along at least a part of the way from a to b. */
export function hasEdgeAlong(bodies: readonly Pick<ResultBody, "edges">[], a: Vec3, b: Vec3): boolean {
  const way = vecNormalize(vecSub(b, a));
  const end = vecDistance(a, b);
  return bodies.some(({ edges }) =>
    edges.some(({ direction, midpoint, length }) => {
      if (!direction || Math.abs(vecDot(direction, way)) < 1 - 1e-9) return false;
      const offset = vecSub(midpoint, a);
      const middle = vecDot(offset, way);
      const overlap = Math.min(end, middle + length / 2) - Math.max(0, middle - length / 2);
      return overlap > TOLERANCE && vecDistance(offset, vecScale(way, middle)) < TOLERANCE;
    }),
  );
}
