import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyItemKey, meshItemKey } from "#foundation/model/items/item-keys.ts";
import { meshSizeProblem } from "#foundation/model/reference-mesh/mesh-payload.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

export interface FiledMesh {
  readonly mesh: ReferenceMesh;
  /** The names of its folders, the outermost first. */
  readonly folder: readonly string[];
}

/** Gives the bodies of an Import step the folders of their assembly. Done once: afterwards the tree is the user's. */
export const fileImportedBodies = (bodies: readonly ResultBody[]): void =>
  itemsStore.getState().fileIntoNewFolders(
    bodies.map(({ id, itemPath = [] }) => ({ key: bodyItemKey(id), path: itemPath })),
    bodies[0]?.createdBy,
  );

/** Adds, selects and files all meshes, or none: then it answers why. A file may hold a thousand. */
export function addReferenceMeshes(store: DocumentStore, filed: readonly FiledMesh[]): string | undefined {
  const meshes = filed.map(({ mesh }) => mesh);
  const problem = meshes.map((mesh) => meshSizeProblem(mesh)).find((text) => text !== undefined);
  if (problem !== undefined) return problem;
  store.setState(({ referenceMeshes }) => ({
    referenceMeshes: [...referenceMeshes, ...meshes],
    selection: meshes.map(({ id }) => ({ kind: "mesh", meshId: id })),
  }));
  itemsStore
    .getState()
    .fileIntoNewFolders(filed.map(({ mesh, folder }) => ({ key: meshItemKey(mesh.id), path: folder })));
  return undefined;
}
