import { vecCross, vecDistance, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { SMOOTH_TURN } from "#kernel/operations/bend-joints.ts";

import { quickChains } from "../quick-chains.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { gapOfSurface } from "./gap-of-surface.ts";

/** As a share of the blend's size squared. */
const GAP = 0.04;
/** Below this turn the library takes straight edges for one smooth curve: the sine of the angle. */
const TAKEN_FOR_SMOOTH = 0.1;

/**
 * Whether the blends of two straight edges that bend a little don't meet there: the library takes the bend for smooth,
 * lets them cross, and still calls the solid valid. Mostly they were mitred since.
 */
export function gapesAtBends(
  context: Pick<KernelContext, "oc" | "topologyOf">,
  { body, topology, edges }: SelectedEdges,
  blended: TopoDS_Shape,
  size: number,
): boolean {
  const directionsOf = (some: readonly number[]) => some.map((edge) => topology.edgeGeoms[edge]?.direction ?? null);
  const beside = new Set(edges.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  if (![...beside].some((face) => mayBendALittle(directionsOf(topology.faceEdges[face] ?? [])))) return false;
  const chains = quickChains(context.oc, body.shape, topology, edges);
  if (!chains.some((chain) => mayBendALittle(directionsOf(chain)))) return false;
  // The body may have had gaps before.
  return vecDistance(gapOfSurface(context, body.shape), gapOfSurface(context, blended)) > GAP * size ** 2;
}

/** Tells at little cost that edges don't bend so, from their directions. */
function mayBendALittle(directions: readonly (Vec3 | null)[]): boolean {
  const lines = directions.filter((direction) => direction !== null);
  // Parallel edges count once.
  const distinct: Vec3[] = [];
  for (const line of lines) {
    const sines = distinct.map((other) => vecLength(vecCross(other, line)));
    if (sines.some((sine) => sine > SMOOTH_TURN && sine < TAKEN_FOR_SMOOTH)) return true;
    if (!sines.some((sine) => sine <= SMOOTH_TURN)) distinct.push(line);
  }
  return false;
}
