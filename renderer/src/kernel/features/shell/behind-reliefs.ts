import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { asPiece } from "#kernel/operations/pieces/join-pieces.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { closeMouths } from "./holes/close-mouths.ts";
import { requireHollow } from "./hollow-solid.ts";
import type { Hollowing } from "./read-shell.ts";
import type { ShellJob } from "./shell-job.ts";
import { carryOver } from "./without-faces.ts";

/** How much of the wall has to be left behind engraved letters. */
const LEFT_BEHIND = 0.5;

/**
 * Hollows the solid as if its flat sides had no lettering: walls that follow each letter run into each other. Null
 * without shallow reliefs.
 */
export async function shellBehindReliefs(
  job: ShellJob,
  hollow: (bare: ShellJob) => Promise<BodyRecord>,
): Promise<BodyRecord | null> {
  const { context, state, request, options } = job;
  const { featureId, thickness, outward } = options;
  const removed = outward ? new Set<number>() : reliefsOn(context, request, thickness);
  const closed = removed.size > 0 && closeMouths(context, request.solid.shape, removed);
  const bare = closed && carryOver(context, state, request, removed, closed, featureId);
  if (!bare) return null;
  const shell = await hollow({ ...job, request: bare });
  const room = asPiece(bare.solid);
  context.combine(room, shell, "cut", featureId, state.featureOrder);
  Object.assign(shell, request.solid);
  context.combine(shell, room, "cut", featureId, state.featureOrder);
  requireHollow(context, request.solid, shell.shape, options);
  return shell;
}

/** The faces of all that is raised or engraved in the midst of a flat wall, and less deep than the wall bears. */
function reliefsOn(
  { oc, topologyOf }: KernelContext,
  { solid, openFaces, thicknesses }: Hollowing,
  thickness: number,
): ReadonlySet<number> {
  const topology = topologyOf(solid.shape);
  const found = new Set<number>();
  for (const [host, face] of topology.faces.entries()) {
    const { normal, centroid } = solid.faces[host] ?? {};
    if (!normal || !centroid || openFaces.has(host) || found.has(host)) continue;
    const heightOf = (edge: number): number =>
      vecDot(vecSub(topology.edgeGeoms[edge]?.midpoint ?? centroid, centroid), normal);
    const isShallow = (index: number): boolean =>
      !openFaces.has(index) &&
      !thicknesses.has(index) &&
      (topology.faceEdges[index] ?? []).map(heightOf).every((at) => at < thickness && at > -LEFT_BEHIND * thickness);
    const outline = oc.BRepTools.OuterWire(face);
    for (const wire of explore(oc, face, "TopAbs_WIRE")) {
      const edges = wire.IsSame(outline) ? [] : edgesOf(oc, wire).map(topology.edgeIndexOf);
      for (const index of reliefWithin(topology, host, edges, isShallow)) found.add(index);
    }
  }
  return found;
}

/** The faces within this inner border of a wall; none where they lead on into the body, as a hole does. */
function reliefWithin(
  topology: TopologyIndex,
  host: number,
  border: readonly number[],
  isShallow: (face: number) => boolean,
): ReadonlySet<number> {
  const relief = new Set(border.map((edge) => faceBeyond(topology, edge, host)));
  // It grows while it is walked through.
  for (const index of relief) {
    if (!isShallow(index)) return new Set();
    for (const edge of topology.faceEdges[index] ?? []) {
      const next = faceBeyond(topology, edge, index);
      if (next >= 0 && next !== host) relief.add(next);
    }
  }
  return relief;
}
