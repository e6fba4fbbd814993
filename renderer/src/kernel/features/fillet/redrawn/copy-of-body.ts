import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { shapeFromBytes, shapeToBytes } from "#kernel/full-library/shape-bytes.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import type { TopoDS_Edge } from "#kernel/library/oc.ts";
import { copyOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { quickChains } from "../quick-chains.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

/** The same edges on a copy of the body, without the curves that booleans have left in its flat faces. */
export function onCopyOfBody({ oc, topologyOfCopy }: KernelContext, selected: SelectedEdges): SelectedEdges {
  const { body, original = body.shape } = selected;
  const shape = copyOf(oc, body.shape);
  return { ...selected, body: { ...body, shape }, topology: topologyOfCopy(shape, selected.topology), original };
}

/**
 * Answers the edges to blend next, each time on a new copy of the body as it is now. The library changes what it blends,
 * whether it succeeds or not: it takes corners for as large as the gaps that it leaves there, and moves curves. Other
 * steps, and this one with another size, need the body as it was.
 */
export function sparingBody(context: KernelContext, selected: SelectedEdges): () => SelectedEdges {
  const { oc, topologyOfCopy } = context;
  const { body, original = body.shape } = selected;
  // Other copies share the curves in their faces with the body.
  const bytes = shapeToBytes(oc, body.shape);
  return () => {
    const shape = shapeFromBytes(oc, bytes);
    const own = { ...selected, body: { ...body, shape }, topology: topologyOfCopy(shape, selected.topology), original };
    return endsAtSeam(context, own) ? onCopyOfBody(context, own) : own;
  };
}

/**
 * Whether one of the edges ends at a face that goes all the way round, such as a groove at a pin. Curves in flat faces
 * lead the library astray there.
 */
function endsAtSeam({ oc }: KernelContext, { body, topology, edges }: SelectedEdges): boolean {
  const { edgeFaces, faceEdges } = topology;
  const endsOf = (edge: TopoDS_Edge) => curveEnds(oc, edge);
  const corners = topology.edges.flatMap((seam, index) => {
    const [face, other] = edgeFaces[index] ?? [];
    if (face === undefined || other !== undefined || oc.BRep_Tool.Degenerated(seam)) return [];
    return rawEdges(topology, faceEdges[face] ?? []).flatMap(endsOf);
  });
  if (corners.length === 0) return false;
  const ends = quickChains(oc, body.shape, topology, edges).flatMap((chain) => {
    const points = rawEdges(topology, chain).flatMap(endsOf);
    return points.filter((point) => points.filter((other) => vecDistance(point, other) < SAME_POINT).length === 1);
  });
  return corners.some((corner) => ends.some((end) => vecDistance(corner, end) < SAME_POINT));
}
