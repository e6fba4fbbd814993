import { offsetFacesWithHistory } from "#kernel/direct/offset/offset-faces-with-history.ts";
import { placesWithin } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { sameEdgeIn } from "#kernel/topology/same-edge.ts";

import { facesBeyond } from "../overflow/faces-beyond.ts";
import type { SelectedEdges } from "../select-edges.ts";

/**
 * Answers whether a blend reaches a face, going by the new faces of one that was built a little too small: these may miss
 * it by the gap. Each group of edges asks for much the same faces, and measuring one can take a second.
 */
export function reachOf(oc: Oc, added: readonly TopoDS_Face[], gap: number): (face: TopoDS_Face) => boolean {
  const known = new Map<TopoDS_Face, boolean>();
  return (face) => {
    const isReached = known.get(face) ?? added.some((other) => placesWithin(oc, face, other, gap));
    known.set(face, isReached);
    return isReached;
  };
}

/** The edges on a body whose faces beside them are longer, where the blend reaches their far sides; null if nowhere. */
export function makeRoom(
  context: KernelContext,
  featureOrder: FeatureOrder,
  { body, topology, edges, listed }: SelectedEdges,
  isReached: (face: TopoDS_Face) => boolean,
  distance: number,
): SelectedEdges | null {
  const { topologyOf, nameResult } = context;
  const offsets = facesBeyond(context, body.shape, topology, edges)
    .filter(isReached)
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
