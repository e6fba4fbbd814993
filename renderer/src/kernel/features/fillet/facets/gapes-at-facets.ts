import { vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { gapOfSurface } from "../checks/gap-of-surface.ts";
import { quickChains } from "../quick-chains.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { mayTurnFinely } from "./faceted-loops.ts";

/** As a share of the blend's size squared. Where straight edges only bend by a few degrees, the faces miss one another by less. */
const GAP = 0.04;

/**
 * Whether the blend runs on from a straight edge round a finely faceted corner, and its faces don't meet there: the
 * library takes the corner for smooth, lets them cross, and still calls the solid valid.
 */
export function gapesAtFacets(
  context: Pick<KernelContext, "oc" | "topologyOf">,
  { body, topology, edges }: SelectedEdges,
  blended: TopoDS_Shape,
  size: number,
): boolean {
  const directionsOf = (some: readonly number[]) => some.map((edge) => topology.edgeGeoms[edge]?.direction ?? null);
  const beside = new Set(edges.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  if (![...beside].some((face) => mayTurnFinely(directionsOf(topology.faceEdges[face] ?? [])))) return false;
  const chains = quickChains(context.oc, body.shape, topology, edges);
  if (!chains.some((chain) => mayTurnFinely(directionsOf(chain)))) return false;
  // The body may have had gaps before.
  const [before, after] = [body.shape, blended].map((shape) => gapOfSurface(context, shape));
  return !!before && !!after && vecLength(vecSub(after, before)) > GAP * size ** 2;
}
