/*
 * Answers a query for the reference meshes by turning each one in the document state into its ids,
 * name, triangle count and bounds.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { referenceMeshBounds } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { whenSavedStateLoaded } from "#store/project-file/saver-registry.ts";

export const MESH_LIST_METHOD: ApiMethod = {
  spec: {
    kind: "query",
    capability: "document.read",
    summary: "Lists the reference meshes: imported ones, results of `mesh.boolean`, and the solids of reliefs.",
    params: objectSchema({}),
    result: "[{meshId, bodyId, name, hidden, triangles, min, max}]",
  },
  async handler(context: ApiHandlerContext) {
    // Without this wait, a call soon after the start could miss meshes of a saved state that is
    // still loading.
    await whenSavedStateLoaded();
    return context.state().referenceMeshes.map((mesh) => {
      const { min, max } = referenceMeshBounds(mesh);
      const { id, name, hidden, indices } = mesh;
      // Three indices make one triangle, so 36 indices are told as 12 triangles.
      return { meshId: id, bodyId: meshBodyId(id), name, hidden, triangles: indices.length / 3, min, max };
    });
  },
};
