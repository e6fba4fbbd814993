/*
 * Prepares a surface once so that many signed distances can be asked of it. Whether the surface is
 * closed, settled while indexing, decides how the sign is found later: by rays, or by the side of
 * the nearest triangle.
 */
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { normalOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { closestOnTree, distanceToTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

import { isClosedSurface } from "./closed-surface.ts";
import { weldExact } from "./weld-exact.ts";

/** A surface made ready for many questions. */
export interface SurfaceIndex {
  /** Welded, and of whole triangles. */
  readonly mesh: IndexedMesh;
  readonly tree: TriangleTree;
  readonly closed: boolean;
}

export function indexSurface({ positions: given, indices }: IndexedMesh): SurfaceIndex {
  // Welding comes before the tree and the closed test, so both see triangles that meet at a place
  // share its vertex.
  const { positions, ids } = weldExact(given);
  // Drops a trailing partial triangle: 8 indices become 6.
  const whole = indices.subarray(0, indices.length - (indices.length % 3));
  const mesh = { positions, indices: whole.map((vertex) => ids[vertex] ?? 0) };
  return { mesh, tree: buildTriangleTree(mesh), closed: isClosedSurface(mesh) };
}

/** Negative inside a closed surface, and behind the nearest triangle of an open one. */
export function signedDistance({ mesh, tree, closed }: SurfaceIndex, x: number, y: number, z: number): number {
  if (closed) {
    const distance = distanceToTree(tree, x, y, z);
    // A point on the surface has no side, so rays are cast only for a distance above zero.
    return distance > 0 && isInsideByRays(tree, x, y, z) ? -distance : distance;
  }
  const closest = closestOnTree(tree, x, y, z);
  if (!closest) return Infinity;
  const { distance, point, triangle } = closest;
  // A negative dot product means that the point lies against the normal, behind the triangle.
  return distance > 0 && vecDot(vecSub([x, y, z], point), normalOf(mesh, triangle)) < 0 ? -distance : distance;
}
