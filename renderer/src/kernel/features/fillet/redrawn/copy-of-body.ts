import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";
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

/** The same edges on a copy of the body: other steps still need the body as it is. */
export function onCopyOfBody({ oc, topologyOf }: KernelContext, selected: SelectedEdges): SelectedEdges {
  const { body } = selected;
  const shape = copyOf(oc, body.shape);
  return { ...selected, body: { ...body, shape }, topology: topologyOf(shape) };
}

/**
 * Answers the edges to blend next, on a copy of the body where the library may spoil it when it can't blend them: other
 * steps would fail on it until the program ends.
 */
export function sparingBody(context: KernelContext, selected: SelectedEdges): () => SelectedEdges {
  if (hasRing(context, selected)) return () => onUnsharedCopy(context, selected);
  return endsAtSeam(context, selected) ? () => onCopyOfBody(context, selected) : () => selected;
}

/** Other copies share the curves in their faces with the body, and the library also changes these. */
function onUnsharedCopy({ oc, topologyOf }: KernelContext, selected: SelectedEdges): SelectedEdges {
  const { body } = selected;
  const shape = shapeFromBytes(oc, shapeToBytes(oc, body.shape));
  return { ...selected, body: { ...body, shape }, topology: topologyOf(shape), original: body.shape };
}

const RULED: ReadonlySet<SurfaceKind | undefined> = new Set(["plane", "cylinder", "cone"]);

/** Whether it has a face like the rim of a hand wheel, which is spoiled wherever the edges are. */
const hasRing = ({ oc }: KernelContext, { body, topology }: SelectedEdges): boolean =>
  topology.edges.some((seam, index) => {
    const [face, other] = topology.edgeFaces[index] ?? [];
    const isSeam = face !== undefined && other === undefined && !oc.BRep_Tool.Degenerated(seam);
    return isSeam && !RULED.has(body.faces[face]?.surface);
  });

/**
 * Whether the library may spoil the body when it can't blend the edges: where one ends at a face that goes all the way
 * round, such as a groove at a pin, that face loses its seam. Others are spared the copy, of which nothing is known yet.
 */
function endsAtSeam({ oc }: KernelContext, { body, topology, edges }: SelectedEdges): boolean {
  const { edgeFaces, faceEdges } = topology;
  const endsOf = (edge: TopoDS_Edge) => curveEnds(oc, edge);
  const ends = quickChains(oc, body.shape, rawEdges(topology, edges)).flatMap((chain) => {
    const points = chain.flatMap(endsOf);
    return points.filter((point) => points.filter((other) => vecDistance(point, other) < SAME_POINT).length === 1);
  });
  if (ends.length === 0) return false;
  return topology.edges.some((seam, index) => {
    const [face, other] = edgeFaces[index] ?? [];
    if (face === undefined || other !== undefined || oc.BRep_Tool.Degenerated(seam)) return false;
    const corners = rawEdges(topology, faceEdges[face] ?? []).flatMap(endsOf);
    return corners.some((corner) => ends.some((end) => vecDistance(corner, end) < SAME_POINT));
  });
}
