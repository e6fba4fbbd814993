import { vecDistance, vecDot, vecMidpoint, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { prismOf } from "./prisms-and-turns.ts";
import { squareFace } from "./square-face.ts";

/** A block on the plane that holds everything of the shape on the side to which the normal points. */
export function halfSpaceBlock(
  { oc, boundsOf }: Pick<KernelContext, "oc" | "boundsOf">,
  shape: TopoDS_Shape,
  point: Vec3,
  normal: Vec3,
): TopoDS_Shape {
  const [min, max] = boundsOf(shape);
  const centre = vecMidpoint(min, max);
  const size = 2 * (vecDistance(max, min) + vecDistance(centre, point)) + 10;
  const foot = vecSub(centre, vecScale(normal, vecDot(vecSub(centre, point), normal)));
  return prismOf(oc, squareFace(oc, foot, normal, 2 * size), vecScale(normal, size));
}
