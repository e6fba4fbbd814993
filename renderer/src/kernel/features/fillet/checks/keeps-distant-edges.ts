import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { curveEnds, sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { quickChains } from "../quick-chains.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_PLACE = 1e-4;

/**
 * Whether all edges are still there that the blend doesn't reach. Where it runs over the mouth of a hole or past the
 * side of a boss, the library may leave these out altogether, and its own check still calls the solid valid.
 */
export function keepsDistantEdges(
  context: Pick<KernelContext, "oc" | "topologyOf">,
  { body, topology, edges }: Pick<SelectedEdges, "topology" | "edges"> & { readonly body: Pick<NamedShape, "shape"> },
  blended: TopoDS_Shape,
  blends: readonly TopoDS_Shape[],
  /** How far from the new faces lies what they may replace. */
  depthOf: () => number,
): boolean {
  const { oc, topologyOf } = context;
  const after = topologyOf(blended);
  const [known, kept] = [topology, after].map(({ edgeGeoms }) => new Set(edgeGeoms.map(placeOf)));
  const missing = topology.edgeGeoms.flatMap((geometry, edge) =>
    topology.edgeFaces[edge]?.length === 2 && !kept?.has(placeOf(geometry)) ? edge : [],
  );
  const apart = apartFrom(context, topology, rawEdges(topology, edges), missing);
  if (apart.length === 0) return true;
  // The library also blends the edges into which these pass smoothly.
  const chains = rawEdges(topology, quickChains(oc, body.shape, topology, edges).flat());
  const distant = apartFrom(context, topology, chains, apart).filter(
    // Faces that are flush may become one.
    (edge) => convexityOfEdge(context, { shape: body.shape, faces: [] }, edge) !== "smooth",
  );
  if (distant.length === 0) return true;
  const [replacing, depth] = [compoundOf(oc, blends), depthOf()];
  const changed = compoundOf(
    oc,
    after.edges.filter((_, edge) => !known?.has(placeOf(after.edgeGeoms[edge]))),
  );
  const isKept = (point: Vec3): boolean =>
    pointToShapeDistance(oc, point, replacing) <= depth || pointToShapeDistance(oc, point, changed) < SAME_PLACE;
  return sampleEdges(oc, rawEdges(topology, distant), 5).every(isKept);
}

/** Those that neither are nor touch the blended edges, which shorten all that start at them. */
function apartFrom(
  { oc }: Pick<KernelContext, "oc">,
  topology: SelectedEdges["topology"],
  blended: readonly TopoDS_Edge[],
  edges: readonly number[],
): readonly number[] {
  const endsOf = (edge: TopoDS_Edge) => curveEnds(oc, edge).map(roundedOff);
  const own = new Set(blended.map(topology.edgeIndexOf));
  const ends = new Set(blended.flatMap(endsOf));
  return edges.filter((edge) => {
    const raw = topology.edges[edge];
    return !!raw && !own.has(edge) && !endsOf(raw).some((end) => ends.has(end));
  });
}

const roundedOff = (values: readonly number[]): string => String(values.map((value) => Math.round(value / SAME_PLACE)));

const placeOf = (geometry: EdgeGeometry | undefined): string =>
  geometry ? roundedOff([...geometry.midpoint, geometry.length]) : "";
