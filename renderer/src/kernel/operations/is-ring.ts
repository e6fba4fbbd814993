import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";

/** Whether the face closes on itself in both directions, as that of a torus does: it has two seams that cross. */
export function isRing(oc: Oc, face: TopoDS_Face): boolean {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  return surface.IsUClosed() && surface.IsVClosed();
}
