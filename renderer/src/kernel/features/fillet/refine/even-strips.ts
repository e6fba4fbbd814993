/*
 * Draws an even surface for every strip first, then each strip end, and last the faces that those
 * ends bound. The order matters: an end between two strips is drawn against the neighbour's new
 * surface, and a face can only be rebuilt once its ends are in the map. Corner faces get no entry
 * here, so the caller has to fill them in.
 */
import type { TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { evenSurface } from "./even-surface.ts";
import { redrawStripEnd } from "./redraw-strip-end.ts";
import { faceWithEdges } from "./replace-edges.ts";
import { type RoundedFaces } from "./rounded-strips.ts";
import type { StripChanges } from "./strip-changes.ts";

/** Gives all strips surfaces that bend evenly into the faces beside them. */
export function makeStripsEven(
  { oc, fail }: Pick<KernelContext, "oc" | "fail">,
  after: TopologyIndex,
  { strips, corners }: RoundedFaces,
): StripChanges {
  const surfaces = new Map(
    strips.map((strip) => [
      strip.face,
      evenSurface(oc, strip) ?? fail("Fillet failed: the fillet surface could not be built"),
    ]),
  );
  const replaced = new Map<number, readonly TopoDS_Edge[]>();
  for (const strip of strips) {
    const surface = surfaces.get(strip.face);
    // Two strips that meet share their end.
    for (const end of strip.ends) {
      // Whichever strip comes first draws a shared end for both, so that the two faces are bounded
      // by the same edge.
      if (!surface || replaced.has(end)) continue;
      const beyond = faceBeyond(after, end, strip.face);
      const neighbour = corners.has(beyond) ? "corner" : surfaces.get(beyond);
      replaced.set(end, [redrawStripEnd({ oc, fail }, after, strip, end, surface, neighbour)]);
    }
  }
  const faces = new Map<number, TopoDS_Face>();
  for (const { face, raw, ends } of strips) {
    const surface = surfaces.get(face)?.surface;
    if (!surface) continue;
    // A strip without ends closes on itself, so its whole surface is the face.
    const isClosed = ends.length === 0;
    faces.set(
      face,
      isClosed
        ? new oc.BRepBuilderAPI_MakeFace(surface, 1e-7).Face()
        : faceWithEdges(oc, after, raw, replaced, surface),
    );
  }
  return { faces, surfaces, replaced, cornerBorders: [] };
}
