import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";

/** A shape with the position, for each of its faces, of the one that the face was made from; −1 for a new one. */
export interface JoinedFaces {
  readonly shape: TopoDS_Shape;
  readonly origins: readonly number[];
}

/** Joins faces whose borders lie within the tolerance of each other; fails with the message unless they make one shell. */
export function sewShell(oc: Oc, faces: readonly TopoDS_Shape[], tolerance: number, message: string): JoinedFaces {
  const sewing = new oc.BRepBuilderAPI_Sewing(tolerance, true, true, true, false);
  for (const face of faces) sewing.Add(face);
  sewing.Perform(new oc.Message_ProgressRange());
  const [shell, second] = explore(oc, sewing.SewedShape(), "TopAbs_SHELL");
  if (!shell || second) throw new FeatureError(message);
  const sewn = faces.map((face) => sewing.ModifiedSubShape(face));
  return { shape: shell, origins: facesOf(oc, shell).map((face) => sewn.findIndex((origin) => origin.IsSame(face))) };
}

/** The solid inside the shells, whose faces keep their order; fails with the message when there is none. */
export function closeSolid(oc: Oc, shells: readonly TopoDS_Shape[], message: string): TopoDS_Shape {
  const solid = new oc.TopoDS_Solid();
  const builder = new oc.TopoDS_Builder();
  builder.MakeSolid(solid);
  for (const shell of shells) builder.Add(solid, shell);
  const fix = new oc.ShapeFix_Solid(solid);
  fix.Perform(new oc.Message_ProgressRange());
  const shape = fix.Solid();
  if (shape.ShapeType() !== "TopAbs_SOLID") throw new FeatureError(message);
  return shape;
}
