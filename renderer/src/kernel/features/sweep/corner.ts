import {
  vecAdd,
  vecAngle,
  vecCross,
  vecNegate,
  vecNormalize,
  vecScale,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf, solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireClosedSolid } from "#kernel/operations/pieces/closed-solid.ts";
import { halfSpaceBlock } from "#kernel/operations/solids/half-space-block.ts";
import { prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

/** Where one stretch of a sweep ends and the next begins. */
export interface Corner {
  readonly point: Vec3;
  readonly arriving: Vec3;
  readonly leaving: Vec3;
  /** The caps of the two stretches. */
  readonly before: TopoDS_Shape;
  readonly after: TopoDS_Shape;
}

/** The solids that fill the gap on the outside of the corner; none for a profile that is wholly on its inside. */
export function cornerSolids(context: KernelContext, corner: Corner, round: boolean): readonly TopoDS_Shape[] {
  const { oc, boundsOf } = context;
  const { point, arriving, leaving, before, after } = corner;
  const angle = vecAngle(arriving, leaving);
  const behind = (shape: TopoDS_Shape, normal: Vec3): TopoDS_Shape =>
    new oc.BRepAlgoAPI_Cut(shape, halfSpaceBlock(context, shape, point, normal)).Shape();
  if (round) {
    return facesOf(oc, behind(before, leaving)).map((face) =>
      requireClosedSolid(context, turnOf(oc, face, point, vecCross(arriving, leaving), angle), "Sweep corner"),
    );
  }
  const farthest = Math.hypot(
    ...point.map((value, axis) => Math.max(...boundsOf(before).map((end) => Math.abs((end[axis] ?? 0) - value)))),
  );
  const reach = 1 + 2 * farthest * Math.tan(angle / 2);
  const mitre = vecNormalize(vecAdd(arriving, leaving));
  return [
    behind(prismOf(oc, before, vecScale(arriving, reach)), mitre),
    behind(prismOf(oc, after, vecScale(leaving, -reach)), vecNegate(mitre)),
  ].flatMap((wedge) => solidsOf(oc, wedge));
}
