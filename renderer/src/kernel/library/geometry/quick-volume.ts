import type { Oc, TopoDS_Shape } from "../oc.ts";

/**
 * Right to a few digits. The exact volume of a shape that has gone wrong, or of one between free-form faces, can take
 * minutes.
 */
export function quickVolumeOf(oc: Oc, shape: TopoDS_Shape): number {
  const properties = new oc.GProp_GProps();
  oc.BRepGProp.VolumeProperties(shape, properties, false, false, false);
  return properties.Mass();
}
