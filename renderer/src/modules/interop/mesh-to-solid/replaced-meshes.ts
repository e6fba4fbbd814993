import { documentStore } from "#store/document/document-store.ts";

/** By the id of the step that a mesh became. */
const meshes = new Map<string, string>();

/** Hides the mesh for as long as the step is there: meshes know no undo of their own. */
export function hideReplacedMesh(meshId: string, stepId: string): void {
  meshes.set(stepId, meshId);
  documentStore.getState().setReferenceMeshHidden(meshId, true);
}

export const forgetReplacedMeshes = (): void => meshes.clear();

type Steps = readonly { readonly id: string }[];

export function followReplacedMeshes(features: Steps, before: Steps): void {
  for (const [stepId, meshId] of meshes) {
    const [isThere, wasThere] = [features, before].map((steps) => steps.some(({ id }) => id === stepId));
    if (isThere !== undefined && isThere !== wasThere) {
      documentStore.getState().setReferenceMeshHidden(meshId, isThere);
    }
  }
}
