import { vecDot, vecMean, vecSub } from "#foundation/basics/math/vec3.ts";
import { pointOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { nearestBetweenTrees } from "#foundation/geometry/triangles/tree/tree-distance.ts";
import { buildTriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import type { MeshedSolid } from "../meshed-solid.ts";
import type { Hollowing } from "../read-shell.ts";

import { lengthOf, trianglesOf } from "./parts-of-mesh.ts";

/** In millimetres: how far a wall that ends flush with an opening may seem to stand out of it. */
const FLUSH = 1e-4;

/**
 * Whether the far side of a wall surely keeps that distance from all walled faces, and stays on its side of the skin.
 * For large triangles that takes far less than to look at many places on them; for small ones nobody asks.
 */
export function isClearlySound(
  wall: IndexedMesh,
  { skin, walled }: MeshedSolid,
  { solid, openFaces }: Hollowing,
  { distance, longest, outward }: { distance: number; longest: number; outward: boolean },
): boolean {
  const [first] = trianglesOf(wall);
  if (!first || lengthOf(first) < longest) return false;
  // What meets no walled face could only get to the other side through an opening.
  const staysBelow = [...openFaces].every((face) => solid.faces[face] && isBelow(wall, solid.faces[face]));
  return (
    staysBelow &&
    isInsideByRays(skin, ...vecMean(first)) !== outward &&
    nearestBetweenTrees(buildTriangleTree(wall), walled, distance) === null
  );
}

function isBelow(mesh: IndexedMesh, { normal, centroid }: FaceRecord): boolean {
  if (!normal) return false;
  for (let vertex = 0; 3 * vertex < mesh.positions.length; vertex++) {
    if (vecDot(vecSub(pointOf(mesh, vertex), centroid), normal) > FLUSH) return false;
  }
  return true;
}
