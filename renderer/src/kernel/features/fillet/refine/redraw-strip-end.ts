import type { TopoDS_Edge } from "#kernel/library/oc.ts";
import { edgeVertices } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { drawStripEnd } from "./draw-strip-end.ts";
import { edgeTrack } from "./edge-track.ts";
import { type RoundedStrip } from "./rounded-strips.ts";
import type { StripSurface } from "./strip-surface.ts";

const SAME_POSITION = 1e-6;

/** Draws an end of a strip again for its new surface. Beyond it there may be a corner, a strip or another face. */
export function redrawStripEnd(
  services: Pick<KernelContext, "oc" | "fail">,
  after: TopologyIndex,
  strip: RoundedStrip,
  end: number,
  surface: StripSurface,
  neighbour: StripSurface | "corner" | undefined,
): TopoDS_Edge {
  const { oc, fail } = services;
  const edge = after.edges[end];
  const beyond = after.faces[faceBeyond(after, end, strip.face)];
  if (!edge || !beyond) return fail("Fillet failed: a fillet end could not be found");
  const track = edgeTrack(oc, strip.surface, strip.raw, edge);
  const [from, to] = [track.at(track.first), track.at(track.last)];
  if (Math.abs(Math.abs(to[0] - from[0]) - 1) > SAME_POSITION) {
    return fail("Fillet failed: a fillet runs over more than one face (try G1 here)");
  }
  const [start, last] = edgeVertices(oc, edge);
  // Strips that continue each other part straight across; others cut each other off.
  const isStraight = neighbour === "corner" || (neighbour && Math.abs(to[1] - from[1]) <= SAME_POSITION);
  const boundary = isStraight ? null : (neighbour?.surface ?? oc.BRep_Tool.Surface(beyond));
  const corners = [
    { vertex: start, position: from },
    { vertex: last, position: to },
  ] as const;
  return drawStripEnd(services, surface, corners, boundary);
}
