import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

import { ApiError } from "../errors/api-error.ts";
import type { ApiHandlerContext } from "../session/handler-context.ts";

/** By its id, or by that of the body that shows it. */
export function requireMesh(context: ApiHandlerContext, meshId: string, hint: string): ReferenceMesh {
  const mesh = referenceMeshById(meshId, context.state());
  if (mesh) return mesh;
  throw new ApiError("notFound", `No reference mesh "${meshId}"`, { hint });
}
