import type { TopoDS_Face, TopoDS_Shape } from "../../../library/oc.ts";
import { explore, facesOf } from "../../../library/shapes.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";

export interface SewnSolid {
  readonly shape: TopoDS_Shape;
  /** For each face of the solid the position of the one that it was sewn from; −1 for a new one. */
  readonly origins: readonly number[];
}

/** Joins faces whose borders lie within the tolerance of each other to a solid. */
export function sewSolid(
  { oc, fail }: Pick<KernelContext, "oc" | "fail">,
  faces: readonly TopoDS_Face[],
  tolerance: number,
): SewnSolid {
  const sewing = new oc.BRepBuilderAPI_Sewing(tolerance, true, true, true, false);
  for (const face of faces) sewing.Add(face);
  sewing.Perform(new oc.Message_ProgressRange());
  const [shell, second] = explore(oc, sewing.SewedShape(), "TopAbs_SHELL");
  if (!shell || second) return fail("Fillet failed: the rebuilt faces do not close up (try G1, or a smaller size)");
  const solid = new oc.TopoDS_Solid();
  const builder = new oc.TopoDS_Builder();
  builder.MakeSolid(solid);
  builder.Add(solid, shell);
  const fix = new oc.ShapeFix_Solid(solid);
  fix.Perform(new oc.Message_ProgressRange());
  const shape = fix.Solid();
  if (shape.ShapeType() !== "TopAbs_SOLID") fail("Fillet failed: the rebuilt faces do not make a solid");

  // The last repair puts new faces into the places of the old ones.
  const sewnFaces = facesOf(oc, shell);
  const sewn = faces.map((face) => sewing.ModifiedSubShape(face));
  const origins = sewnFaces.map((face) => sewn.findIndex((origin) => origin.IsSame(face)));
  return { shape, origins };
}
