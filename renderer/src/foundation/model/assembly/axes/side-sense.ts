import { vecAcross, vecCross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ResolvedAxis } from "../assembly-document.ts";

/** Below this, in millimetres, a side counts as lying level with the axis. */
const BESIDE = 0.5;

interface FlatSide {
  readonly normal: Vec3 | null;
  readonly centroid: Vec3;
}

/**
 * From −1 to 1, how clearly a side of the same body tells the sense of an axis, and whether it is that one. It says the
 * same however both are turned: by the way that the side looks, or else by the side of the axis on which it lies.
 */
export function sideSense({ normal, centroid }: FlatSide, { origin, direction }: ResolvedAxis): number {
  if (!normal) return 0;
  const along = vecDot(normal, direction);
  if (Math.abs(along) > 0.9) return along;
  const beside = vecAcross(vecSub(centroid, origin), direction);
  const distance = vecLength(beside);
  return distance < BESIDE ? 0 : vecDot(vecCross(normal, vecScale(beside, 1 / distance)), direction);
}
