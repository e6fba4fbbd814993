/*
 * Puts the faces just as they come into one shell, marks it closed and wraps it in a solid, with
 * no sewing or check.
 */
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

/** The solid inside faces that share all their edges. */
export function solidOfFaces(oc: Oc, faces: readonly TopoDS_Shape[]): TopoDS_Shape {
  const builder = new oc.TopoDS_Builder();
  const shell = new oc.TopoDS_Shell();
  builder.MakeShell(shell);
  for (const face of faces) builder.Add(shell, face);
  shell.Closed(true);
  const solid = new oc.TopoDS_Solid();
  builder.MakeSolid(solid);
  builder.Add(solid, shell);
  return solid;
}
