import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { contains } from "#kernel/library/shapes.ts";

import type { ImportedPart } from "../imported-part.ts";

const SEWING_TOLERANCE = 0.001;

/**
 * Mesh converters write a solid as faces that share no edge, and some let them all look inwards: its volume and weight
 * would be negative. A surface that is open may look either way.
 */
export function facingOutwards(oc: Oc, part: ImportedPart): ImportedPart {
  if (contains(oc, part.shape, "TopAbs_SOLID") || quickVolumeOf(oc, part.shape) >= 0) return part;
  const sewing = new oc.BRepBuilderAPI_Sewing(SEWING_TOLERANCE, true, true, true, false);
  sewing.Add(part.shape);
  sewing.Perform(new oc.Message_ProgressRange());
  return sewing.NbFreeEdges() === 0 ? { ...part, shape: part.shape.Reversed() } : part;
}
