import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";

/**
 * What the library's simple offsets have to be told to move a face by the distance along its outward normal: cones with
 * left-handed axes, such as the sides of tapers and chamfers, they move the wrong way.
 */
export function simpleOffsetDistance(oc: Oc, face: TopoDS_Face, distance: number): number {
  const surface = oc.BRep_Tool.Surface(face);
  return surface instanceof oc.Geom_ConicalSurface && !surface.Position().Direct() ? -distance : distance;
}
