import { offsetFacesWithHistory } from "#kernel/direct/offset/offset-faces-with-history.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { sameEdgeIn } from "#kernel/topology/same-edge.ts";

import { facesBeyond } from "../overflow/faces-beyond.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** The new faces of a blend that was built a little too small, and by how much they may miss what it would reach. */
export interface AlmostBlend {
  readonly faces: TopoDS_Shape;
  readonly gap: number;
}

/** The edges on a body whose faces beside them are longer, where the blend reaches their far sides; null if nowhere. */
export function makeRoom(
  context: KernelContext,
  featureOrder: FeatureOrder,
  { body, topology, edges, listed }: SelectedEdges,
  almost: AlmostBlend,
  distance: number,
): SelectedEdges | null {
  const { oc, topologyOf, nameResult } = context;
  const offsets = facesBeyond(context, body.shape, topology, edges)
    .filter((face) => (nearestPlaces(oc, face, almost.faces)?.Value() ?? Infinity) <= almost.gap)
    .map((face) => ({ face, distance }));
  const pushed = offsetFacesWithHistory(context, body.shape, offsets);
  if (!pushed) return null;
  const { shape, history } = pushed;
  const faces = nameResult(shape, history, [body], featureOrder, () => "");
  history.free();
  const roomy = topologyOf(shape);
  const findAgain = (edge: number) => sameEdgeIn(topology, edge, roomy);
  const found = edges.map(findAgain);
  if (found.includes(-1)) return null;
  return { body: { ...body, shape, faces }, topology: roomy, edges: found, listed: listed.map(findAgain) };
}
