/*
 * Turns loose triangles into one closed, outward-facing mesh with a check and a report, or throws
 * an error that says what to do about it. The soup is welded, repaired on request, oriented and
 * closed; then its volume decides whether it is turned as a whole. After that, vertices move onto
 * planes, corners that met are joined and folded triangles are flipped. Faces are counted last,
 * since all these steps can change how triangles group into planes.
 */
import { countText, formatCount } from "#foundation/basics/text/count-text.ts";
import { extractCylinderLayers } from "#foundation/geometry/triangles/cylinders/cylinder-layers.ts";
import { maxHoleEdges, type HoleCounts } from "#foundation/geometry/triangles/fill-holes.ts";
import { flipFoldedTriangles } from "#foundation/geometry/triangles/flip-folded-triangles.ts";
import { triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { MeshEdges } from "#foundation/geometry/triangles/mesh-edges.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import { autoPlanarTolerance, planarFaceRegions } from "#foundation/geometry/triangles/planar-regions.ts";

import { closeSurface } from "./close-surface.ts";
import { joinSnappedCorners } from "./join-snapped-corners.ts";
import type { MeshSolidPreparation, MeshSolidRequest } from "./mesh-solid-preparation.ts";
import { orientMesh, turnTriangles } from "./orient-mesh.ts";
import { repairMesh } from "./repair-mesh.ts";
import { snapVerticesToPlanes } from "./snap-to-planes.ts";
import { weldTriangleSoup } from "./weld-soup.ts";

const meshSolidLimits = { triangles: 60_000, faces: 6000 };
const SIMPLIFY = "Simplify it in a mesh tool first.";
const NO_HOLES: HoleCounts = { holesFilled: 0, largestHole: 0, holesLeft: 0, addedVertices: 0, addedTriangles: 0 };

/** Makes of loose triangles, nine numbers each, what the kernel can build a solid from; or throws why it can't. */
export function prepareSolidRequest(soup: Float32Array, request: MeshSolidRequest): MeshSolidPreparation {
  const welded = weldTriangleSoup(soup);
  // Measured on the welded mesh before any repair, so duplicates and debris still take part.
  const planarTolerance = request.planarTolerance === "auto" ? autoPlanarTolerance(welded) : request.planarTolerance;
  const repaired = request.repair ? repairMesh(welded) : null;
  const { mesh: closed, flipped, holes } = closedSurface(repaired?.mesh ?? welded, request.repair);

  const volume = signedVolume(closed);
  // Put this way round, the test also refuses a volume that is not a number.
  if (!(Math.abs(volume) > 0)) throw new Error("The mesh encloses no volume.");
  const inverted = volume < 0;
  const outward = turnTriangles(closed, () => inverted);
  // Null skips the snapping altogether, whereas a tolerance of 0 is raised to 1e-9 and still
  // snaps.
  const snapped = planarTolerance === null ? null : snapVerticesToPlanes(outward, Math.max(1e-9, planarTolerance));
  // Both meshes are passed on because the flipping compares them triangle by triangle. They must
  // therefore keep the same triangles in the same order, which is why the joining thins out both.
  const joined = joinSnappedCorners(snapped?.mesh ?? outward, outward);
  const mesh = flipFoldedTriangles(joined.snapped, joined.before);

  const regions = planarFaceRegions(mesh, snapped !== null);
  const extracted = request.cylinders ? extractCylinderLayers(mesh, regions, snapped !== null) : { mesh, layers: [] };
  const { mesh: plain, layers } = extracted;
  const cylinders = layers.flat();
  // Taking cylinders out leaves another mesh, so its flat regions are found anew. That mesh serves
  // for counting; the one returned keeps its facets.
  const flat = cylinders.length > 0 ? planarFaceRegions(plain, snapped !== null) : regions;
  // Nothing is left of a plain pin, not even its two ends.
  const faces = (flat.length || 2) + cylinders.length;
  // Checked apart from the triangles, as a mesh within that limit may still be too curved: 12,800
  // triangles that hardly merge are too many faces.
  if (faces > meshSolidLimits.faces) {
    throw new Error(
      `The mesh would become ${formatCount(faces)} faces (curved surfaces stay faceted, one face per triangle); mesh to solid supports up to ${formatCount(meshSolidLimits.faces)}. ${SIMPLIFY}`,
    );
  }

  const { degenerate } = welded;
  return {
    mesh,
    check: { triangles: triangleCount(mesh), degenerate, flipped, inverted, volume: Math.abs(volume), faces },
    report: {
      repair: repaired && { ...repaired.counts, ...holes },
      snap: snapped?.report ?? null,
      cylinders: cylinders.map(({ kind, radius, length, axis, origin }) => ({ kind, radius, length, axis, origin })),
      cylinderTriangles: cylinders.flatMap(({ triangles }) => triangles),
    },
    options: { ...request, planarTolerance },
  };
}

/** In one part, with triangles that agree; it may still be inside out. */
function closedSurface(
  given: IndexedMesh,
  repairs: boolean,
): { mesh: IndexedMesh; flipped: number; holes: HoleCounts } {
  const triangles = triangleCount(given);
  if (triangles < 4) throw new Error("The mesh has fewer than 4 triangles; it cannot enclose a volume.");
  if (triangles > meshSolidLimits.triangles) {
    throw new Error(
      `The mesh has ${formatCount(triangles)} triangles; mesh to solid supports up to ${formatCount(meshSolidLimits.triangles)} (every triangle becomes B-rep topology). ${SIMPLIFY}`,
    );
  }
  // The order matters. Overused edges are refused before the orienting, which follows one
  // neighbour per side, and holes are closed after it, when the triangles around them agree.
  const edges = new MeshEdges(given);
  const { open, overused } = edges.countFaults();
  // Open edges are tolerated if they may be filled later; edges with more than two triangles are
  // refused even with repair on.
  if (overused > 0 || (open > 0 && !repairs)) throw new Error(notClosedMessage(open, overused, repairs));

  const oriented = orientMesh(given, edges);
  if (!oriented) throw new Error("The mesh surface is not orientable (like a Möbius strip); it cannot bound a solid.");
  const { mesh, flipped, components } = oriented;
  if (components > 1) {
    const parts = `${components} separate ${open > 0 ? "" : "closed "}parts`;
    throw new Error(`The mesh has ${parts}; mesh to solid converts one closed part at a time.`);
  }
  if (open === 0) return { mesh, flipped, holes: NO_HOLES };

  const { mesh: filled, counts } = closeSurface(mesh);
  // The edges are built again from the filled mesh, so success depends on the result and not on
  // the counts of the filling.
  if (new MeshEdges(filled).isClosedManifold()) return { mesh: filled, flipped, holes: counts };
  throw new Error(
    `The mesh has holes that could not be filled (${counts.holesLeft} left: pinched, folded or longer than ${maxHoleEdges} edges). Fix them in a mesh tool first.`,
  );
}

function notClosedMessage(open: number, overused: number, repairs: boolean): string {
  const problems = [
    ...(open > 0 ? [`${countText(open, "open edge")} (holes)`] : []),
    ...(overused > 0 ? [`${countText(overused, "edge")} shared by more than two triangles`] : []),
  ];
  const advice = repairs
    ? "Edges shared by more than two triangles cannot be repaired here; fix them in a mesh tool first."
    : "Turn on Repair to fill holes, or fix it in a mesh tool first.";
  return `The mesh is not a closed, manifold surface: ${problems.join(" and ")}. ${advice}`;
}
