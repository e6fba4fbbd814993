/*
 * Reduces a face to its area and centre of mass, in the form the reader gives for its own faces.
 */
import type { FacePrint } from "#kernel/full-library/worker/read-iges.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

/** Measured just as the reader measures its faces. */
export function facePrintOf(oc: Oc, face: TopoDS_Shape): FacePrint {
  const properties = new oc.GProp_GProps();
  // The last argument keeps any mesh out of it: the surface itself is measured.
  oc.BRepGProp.SurfaceProperties(face, properties, false, false);
  const centre = properties.CentreOfMass();
  return { area: Math.abs(properties.Mass()), centroid: [centre.X(), centre.Y(), centre.Z()] };
}
