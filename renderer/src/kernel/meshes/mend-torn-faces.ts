/*
 * Checks whether each face's triangles run along the edges it shares with another face, and meshes
 * it from those edges where they don't. Corners are compared by their coordinates written as text,
 * so a border counts as reached only where both hold the same numbers. A face that can't be meshed
 * this way keeps the mesh it had.
 */
import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { faceMeshWithin } from "./face-mesh-within.ts";
import type { FaceMesh, Triangles } from "./face-mesh.ts";
import type { Polyline } from "./polyline.ts";

/** Meshes faces again whose triangles don't reach all of their borders. Others stay the same objects. */
export const mendTornFaces = (
  oc: Oc,
  triangulate: Triangulate,
  { faces, faceEdges, edgeFaces }: TopologyIndex,
  records: readonly Pick<FaceGeometry, "area">[],
  meshes: readonly FaceMesh[],
): readonly FaceMesh[] =>
  meshes.map((mesh, index) => {
    const face = faces[index];
    // The seam lies within the face.
    const outlines = mesh.borders.filter((_, position) => edgeFaces[faceEdges[index]?.[position] ?? -1]?.length === 2);
    if (!face || reachesAll(mesh, outlines)) return mesh;
    const mended = faceMeshWithin(oc, face, outlines, triangulate, mesh.tolerance);
    if (!mended) return mesh;
    // Some corners of fillets are inside out, and have an area below 0.
    const isInsideOut = (records[index]?.area ?? 0) < 0;
    // The borders and the tolerance stay those of the old mesh. Reversing the whole list turns
    // each triangle round, as 0 1 2, 3 4 5 becomes 5 4 3, 2 1 0; the normals are left alone.
    return { ...mesh, ...mended, indices: isInsideOut ? mended.indices.toReversed() : mended.indices };
  });

const nameOf = (points: Float32Array, at: number): string => points.subarray(at, at + 3).join(" ");

function reachesAll({ positions, indices }: Triangles, borders: readonly Polyline[]): boolean {
  const corners = Array.from({ length: positions.length / 3 }, (_, corner) => nameOf(positions, 3 * corner));
  const sides = new Set<string>();
  for (const [at, from] of indices.entries()) {
    const to = indices[at % 3 === 2 ? at - 2 : at + 1] ?? from;
    // Both directions, since a border may run against the triangle beside it.
    sides.add(`${corners[from]} ${corners[to]}`).add(`${corners[to]} ${corners[from]}`);
  }
  return borders.every((border) => {
    // Six numbers are one segment, its start and its end. A border without points passes.
    for (let at = 0; at < border.length; at += 6) {
      if (!sides.has(`${nameOf(border, at)} ${nameOf(border, at + 3)}`)) return false;
    }
    return true;
  });
}
