import { cornersOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { MeshEdges } from "#foundation/geometry/triangles/mesh-edges.ts";
import { weldMesh } from "#foundation/geometry/triangles/weld-mesh.ts";

import { duplicatesAndFins, without } from "./repair-mesh.ts";

/** In millimetres: the kernel makes no edge between points that are nearer. */
const SHORTEST_EDGE = 1e-6;

/**
 * Slivers may lose their shortest side when their corners move onto planes. Those corners become one and the slivers
 * go, from the mesh before the move too. Where that would tear the surface, all stays.
 */
export function joinSnappedCorners(
  snapped: IndexedMesh,
  before: IndexedMesh,
): { readonly snapped: IndexedMesh; readonly before: IndexedMesh } {
  const { positions, indices, sourceTriangles } = weldMesh(snapped, SHORTEST_EDGE);
  if (indices.length === snapped.indices.length) return { snapped, before };
  const welded = { positions: Float32Array.from(positions), indices };
  const { removed } = duplicatesAndFins(welded);
  const joined = without(welded, removed);
  if (!new MeshEdges(joined).isClosedManifold()) return { snapped, before };
  const kept = [...sourceTriangles].filter((_, triangle) => !removed.has(triangle));
  const corners = Uint32Array.from(kept.flatMap((triangle) => cornersOf(before, triangle)));
  return { snapped: joined, before: { positions: before.positions, indices: corners } };
}
