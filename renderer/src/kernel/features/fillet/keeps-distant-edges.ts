import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { curveEnds, sampleEdges } from "../../library/edge-geometry.ts";
import type { TopoDS_Shape } from "../../library/oc.ts";
import { pointToShapeDistance } from "../../library/shape-distance.ts";
import { compoundOf } from "../../library/shapes.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import type { EdgeGeometry } from "../../topology/edge-geometry.ts";

import { rawEdges } from "./blend-options.ts";
import { convexityOfEdge } from "./edge-convexity.ts";
import type { SelectedEdges } from "./select-edges.ts";
import { tangentChains } from "./tangent-chains.ts";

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
  const chained = tangentChains(oc, body.shape, rawEdges(topology, edges)).chains.flat();
  const chain = new Set([...edges, ...chained.map(topology.edgeIndexOf)]);
  const ends = chained.flatMap((edge) => curveEnds(oc, edge));
  // The blend shortens those that start at its own edges.
  const startsAtChain = (edge: number): boolean =>
    rawEdges(topology, [edge])
      .flatMap((raw) => curveEnds(oc, raw))
      .some((end) => ends.some((other) => vecDistance(end, other) < SAME_PLACE));
  const isMissing = (geometry: EdgeGeometry, edge: number): boolean =>
    !kept?.has(placeOf(geometry)) &&
    !chain.has(edge) &&
    !startsAtChain(edge) &&
    // Faces that are flush may become one.
    convexityOfEdge(context, { shape: body.shape, faces: [] }, edge) !== "smooth";
  const missing = topology.edgeGeoms.flatMap((geometry, edge) => (isMissing(geometry, edge) ? edge : []));
  if (missing.length === 0) return true;
  const [replacing, depth] = [compoundOf(oc, blends), depthOf()];
  const changed = compoundOf(
    oc,
    after.edges.filter((_, edge) => !known?.has(placeOf(after.edgeGeoms[edge]))),
  );
  const isKept = (point: Vec3): boolean =>
    pointToShapeDistance(oc, point, replacing) <= depth || pointToShapeDistance(oc, point, changed) < SAME_PLACE;
  return sampleEdges(oc, rawEdges(topology, missing), 5).every(isKept);
}

const placeOf = (geometry: EdgeGeometry | undefined): string =>
  geometry ? String([...geometry.midpoint, geometry.length].map((value) => Math.round(value / SAME_PLACE))) : "";
