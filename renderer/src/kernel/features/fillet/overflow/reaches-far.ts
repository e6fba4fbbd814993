import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import { isMadeBy } from "../blended-face.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In radii: room for the fillet itself and for a face that is narrower than it. */
const FARTHEST = 3;

/** Whether the fillet has come out at other edges than those that were chosen, once a narrow face beside them was gone. */
export function reachesFar(
  { oc, topologyOf }: KernelContext,
  { body, topology, edges }: SelectedEdges,
  rounded: NamedShape,
  { id, radius }: { readonly id: string; readonly radius: number },
): boolean {
  const after = topologyOf(rounded.shape);
  const borders = rounded.faces.flatMap((face, index) => (isMadeBy(id, face) ? (after.faceEdges[index] ?? []) : []));
  const chain = compoundOf(oc, tangentChains(oc, body.shape, rawEdges(topology, edges)).chains.flat());
  return sampleEdges(oc, rawEdges(after, [...new Set(borders)]), 5).some(
    (place) => pointToShapeDistance(oc, place, chain) > FARTHEST * radius,
  );
}
