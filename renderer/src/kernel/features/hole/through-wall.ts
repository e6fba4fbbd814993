/*
 * Finds one depth for all holes by intersecting the body with a drill at each point. The solids
 * left over become spans along n: the first gives the end of the wall, the second, or else the
 * reach, where the next one begins.
 */
import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { spanAlong } from "#kernel/library/geometry/span-along.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";

/** How deep holes have to be to get through the wall that they begin in and not into the next; null beside the body. */
export function depthThroughWall(
  oc: Oc,
  body: TopoDS_Shape,
  frame: MakerFrame,
  points: readonly Vec3[],
  radius: number,
  reach: number,
): number | null {
  const { origin, u, v, n } = frame;
  const ends = points.flatMap((point) => {
    const away = vecSub(point, origin);
    const drill = frameSolids(oc, frame).cylinder(radius, 0, reach, [vecDot(away, u), vecDot(away, v)]);
    const drilled = booleanWithHistory(oc, "common", body, drill, { simplify: false });
    drilled.history.free();
    const walls = solidsOf(oc, drilled.shape).map((wall) => spanAlong(oc, wall, origin, n));
    const [first, next] = walls.toSorted(([a], [b]) => a - b);
    return first ? [{ end: first[1], next: next?.[0] ?? reach }] : [];
  });
  if (ends.length === 0) return null;
  // The deepest end counts, and going halfway to the nearest next wall leaves a margin: walls from
  // 0 to 3 and 10 to 12 give 6.5. If another hole's next wall starts before that end, the end
  // itself is the depth.
  const end = Math.max(...ends.map((each) => each.end));
  return Math.max(end, (end + Math.min(...ends.map(({ next }) => next))) / 2);
}
