import { vecCross, vecDot, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import type { Box3 } from "#foundation/geometry/box3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { spanAlong } from "#kernel/library/geometry/span-along.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { ON_AXIS } from "./axis-check.ts";

/**
 * Where the profiles lie as they turn: boxes of radii and heights, since rings lie within the boxes around one another.
 * Null for profiles that are askew to the axis.
 */
export function roomsAbout(
  oc: Oc,
  { point, dir }: AxisLine,
  profiles: readonly ResolvedProfile[],
): readonly Box3[] | null {
  if (profiles.some(({ normal }) => Math.abs(vecDot(normal, dir)) >= ON_AXIS)) return null;
  return profiles.map((profile) => {
    const { normal, center } = profile;
    const offset = vecDot(vecSub(center, point), normal);
    const [least, most] = spanAlong(oc, profile.face, point, vecNormalize(vecCross(normal, dir)));
    const [low, high] = spanAlong(oc, profile.face, point, dir);
    // The profile may touch the axis, but never crosses it.
    const [inner, outer] = [Math.max(0, least, -most), Math.max(-least, most)];
    return [
      [Math.hypot(offset, inner), low, 0],
      [Math.hypot(offset, outer), high, 0],
    ];
  });
}
