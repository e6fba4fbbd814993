import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

/** By its id, or by that of the body that shows it. */
export function requireMesh(context: ApiHandlerContext, meshId: string, hint: string): ReferenceMesh {
  const mesh = referenceMeshById(meshId, context.state());
  if (mesh) return mesh;
  throw new ApiError("notFound", `No reference mesh "${meshId}"`, { hint });
}
