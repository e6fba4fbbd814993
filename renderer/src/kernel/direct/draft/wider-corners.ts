import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { copyOf, explore } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

/** In millimetres. A corner that needs more is torn. */
const WIDEST = 1e-3;

/**
 * A draft may leave corners a last digit more precise than their edges, which makes a sound solid invalid. Answers a
 * copy of such a solid in which they aren't, or else the shape itself. The faces keep their order.
 */
export function withWiderCorners(
  { oc, isSolidValid }: Pick<KernelContext, "oc" | "isSolidValid">,
  shape: TopoDS_Shape,
): TopoDS_Shape {
  if (isSolidValid(shape)) return shape;
  // The shape shares corners with the body that it was made of.
  const copy = copyOf(oc, shape);
  oc.BRepLib.UpdateTolerances(copy, false);
  // oxlint-disable-next-line typescript/no-unsafe-class-instance-assignment -- to TypeScript, corners and faces look the same
  const isTorn = (corner: TopoDS_Shape) => oc.BRep_Tool.Tolerance(oc.TopoDS.Vertex(corner)) > WIDEST;
  return [...explore(oc, copy, "TopAbs_VERTEX")].some(isTorn) ? shape : copy;
}
