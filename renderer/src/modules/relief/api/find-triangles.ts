/*
 * Finds the triangles of a reference mesh or an evaluated body by id, together with the offset at
 * which they stand. Reference meshes are looked up first and bring their translation as the
 * offset; bodies get a zero offset. The asynchronous entry point reads the evaluation only if no
 * reference mesh has the id, and can express the offset relative to a relief that was moved.
 */
import { vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import { documentStore } from "#store/document/document-store.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

import type { PlacedMesh } from "../grid/plane-space.ts";

const translationOf = ({ transform: { dx, dy, dz } }: ReferenceMesh): Vec3 => [dx, dy, dz];

/** By its own id, or by that of its body. */

export function trianglesNamed(id: string, bodies: readonly ResultBody[]): PlacedMesh {
  // A reference mesh takes precedence over a body with the same id, and its presence also decides
  // which offset is returned.
  const mesh = referenceMeshById(id);
  const found = mesh ?? bodies.find((body) => body.id === id)?.mesh;
  if (found)
    return { positions: found.positions, indices: found.indices, offset: mesh ? translationOf(mesh) : [0, 0, 0] };
  const meshIds = documentStore.getState().referenceMeshes.map((known) => meshBodyId(known.id));
  throw new ApiError("notFound", `No body or mesh "${id}"`, {
    hint: "bodies.list and mesh.list (or relief.list) return the ids.",
    details: { candidates: [...bodies.map((body) => body.id), ...meshIds] },
  });
}

/** With `seenFrom`, where they stand for a relief that has been moved. */
export async function meshOrBodyTriangles(
  context: ApiHandlerContext,
  id: string,
  seenFrom?: ReferenceMesh,
): Promise<PlacedMesh> {
  // The empty body list is enough when the mesh lookup succeeds, since `trianglesNamed` then never
  // searches the bodies.
  const found = trianglesNamed(id, referenceMeshById(id) ? [] : (await context.readEvaluation({})).bodies);
  // A target at [10, 0, 0] seen from a relief moved by [4, 0, 0] gets the offset [6, 0, 0].
  return seenFrom ? { ...found, offset: vecSub(found.offset, translationOf(seenFrom)) } : found;
}
