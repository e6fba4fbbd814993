/*
 * Draws the end edge of a strip anew when the strip has got a different surface. The end's two
 * vertices stay, and their positions are read from the old surface and used on the new one, so
 * positions must mean the same on both. What lies beyond decides whether the end goes straight
 * across or follows a boundary surface.
 */
import type { TopoDS_Edge } from "../../../library/oc.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";
import type { TopologyIndex } from "../../../topology/topology-index.ts";

import { edgeVertices } from "./edge-between.ts";
import { drawStripEnd, type StripCorner } from "./end-edges.ts";
import { faceBeyond, type RoundedStrip } from "./rounded-strips.ts";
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
  const [edge, face] = [after.edges[end], after.faces[strip.face]];
  const beyond = after.faces[faceBeyond(after, end, strip.face)];
  if (!edge || !face || !beyond) return fail("Fillet failed: a fillet end could not be found");
  const line = new oc.BRepAdaptor_Curve2d(edge, face);
  const [startVertex, endVertex] = edgeVertices(oc, edge);
  const cornerAt = (vertex: StripCorner["vertex"], parameter: number): StripCorner => {
    const point = line.Value(parameter);
    return { vertex, position: strip.surface.locate(point.X(), point.Y()) };
  };
  const corners = [cornerAt(startVertex, line.FirstParameter()), cornerAt(endVertex, line.LastParameter())] as const;
  const [from, to] = corners.map(({ position }) => position);
  // An end has to cross the whole strip, from 0 to 1 or back; one from 0 to 0.6 fails.
  if (!from || !to || Math.abs(Math.abs(to[0] - from[0]) - 1) > SAME_POSITION) {
    return fail("Fillet failed: a fillet runs over more than one face (try G1 here)");
  }
  // Strips that continue each other part straight across; others cut each other off.
  const isStraight = neighbour === "corner" || (neighbour && Math.abs(to[1] - from[1]) <= SAME_POSITION);
  // A neighbouring strip counts with the surface handed in for it, another face with the one it
  // has.
  const boundary = isStraight ? null : (neighbour?.surface ?? oc.BRep_Tool.Surface(beyond));
  return drawStripEnd(services, surface, corners, boundary);
}
