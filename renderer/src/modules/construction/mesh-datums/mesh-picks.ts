/*
 * Turns a click on a reference mesh into the triangle, the point or the corner under it. A pick
 * names its mesh by id and carries a ray; the ray is met with the placed triangles, and the corner
 * pick builds on that hit. Whatever misses ends as null.
 */
import { vecAdd, vecDistance, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { cornersOf, pointOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { nearestTriangle } from "#foundation/geometry/triangles/tree/ray-triangle.ts";
import type { PointRef } from "#foundation/model/feature-kinds/construction/datum-point.ts";
import { placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";

interface MeshHit {
  readonly mesh: ReferenceMesh;
  readonly triangle: number;
  readonly point: Vec3;
}

/** Where a click meets the visible reference mesh that it names. */
export function pickMeshTriangle(pick: DraftPick): MeshHit | null {
  if (pick.kind !== "mesh") return null;
  const { meshId, ray } = pick;
  const mesh = documentStore.getState().referenceMeshes.find(({ id, hidden }) => id === meshId && !hidden);
  // A mesh that is hidden or no longer in the document stops here as undefined, so no ray is cast
  // at it.
  const hit = mesh && nearestTriangle(placedMesh(mesh), ray);
  // hit.t counts in lengths of the ray's direction: from an origin at z = 50 along (0, 0, −1), t =
  // 20 gives z = 30.
  return hit ? { mesh, triangle: hit.triangle, point: vecAdd(ray.origin, vecScale(ray.direction, hit.t)) } : null;
}

/** The nearest corner of the clicked triangle. */
export function pickMeshVertex(pick: DraftPick): PointRef | null {
  const hit = pickMeshTriangle(pick);
  if (!hit) return null;
  const triangles = placedMesh(hit.mesh);
  const distanceOf = (corner: number): number => vecDistance(pointOf(triangles, corner), hit.point);
  // On equal distances the earlier corner stays, since only a strictly nearer one replaces it.
  const vertex = cornersOf(triangles, hit.triangle).reduce((a, b) => (distanceOf(b) < distanceOf(a) ? b : a));
  return { kind: "meshVertex", meshId: hit.mesh.id, vertex, point: pointOf(triangles, vertex) };
}
