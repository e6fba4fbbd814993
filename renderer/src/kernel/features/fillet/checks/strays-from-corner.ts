import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { blendedEdge, isMadeBy } from "../blended-face.ts";
import { quickChains } from "../quick-chains.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In sizes of the chamfer; sound faces reach less than half as far. */
const FARTHEST = 3;

/**
 * Whether a face that fills the corner between bevels goes on far away from their edges. Between an outer and an inner
 * edge the library may run up the whole wall beside them, and still call the solid valid.
 */
export function straysFromCorner(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  selected: SelectedEdges,
  { shape, faces }: NamedShape,
  { id, distance }: { readonly id: string; readonly distance: number },
): boolean {
  const topology = topologyOf(shape);
  const fillings = faces.flatMap((face, index) =>
    isMadeBy(id, face) && face.surface === "other" && blendedEdge(id, selected, face) === undefined ? index : [],
  );
  if (fillings.length === 0) return false;
  const { body, topology: before, edges } = selected;
  // The library also bevels the edges into which these pass smoothly.
  const bevelled = compoundOf(oc, rawEdges(before, quickChains(oc, body.shape, before, edges).flat()));
  const border = fillings.flatMap((face) => rawEdges(topology, topology.faceEdges[face] ?? []));
  return sampleEdges(oc, border, 3).some((place) => pointToShapeDistance(oc, place, bevelled) > FARTHEST * distance);
}
