/*
 * Keeps the list of reference meshes in the store, writing it with plain sets that record no step.
 * Changes to one mesh share a helper that replaces that record and leaves the others as they are.
 * Import and removal also set the selection in the same update, so it does not point at a mesh
 * that has gone.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { meshSizeProblem } from "#foundation/model/reference-mesh/mesh-payload.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { notify } from "#store/notices.ts";

import type { DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions } from "../document-state.ts";

type MeshActions = Pick<
  DocumentActions,
  | "importReferenceMesh"
  | "removeReferenceMesh"
  | "renameReferenceMesh"
  | "setReferenceMeshHidden"
  | "moveReferenceMesh"
  | "setReferenceMeshProvenance"
>;

/** Reference meshes stand beside the History: changing them is no step of undo. */
export function meshActions({ get, set }: DocumentRuntime): MeshActions {
  // An unknown id changes no mesh, and mapChanged then hands back the same list.
  const change = (id: string, changed: (mesh: ReferenceMesh) => ReferenceMesh): void =>
    set({ referenceMeshes: mapChanged(get().referenceMeshes, (mesh) => (mesh.id === id ? changed(mesh) : mesh)) });

  return {
    importReferenceMesh(mesh) {
      // The size is not asked for a mesh derived from something else, because a step can make that
      // one again.
      const problem = mesh.derivedFrom === undefined ? meshSizeProblem(mesh) : undefined;
      if (problem !== undefined) {
        notify(problem, "warning");
        return false;
      }
      set({ referenceMeshes: [...get().referenceMeshes, mesh], selection: [{ kind: "mesh", meshId: mesh.id }] });
      return true;
    },
    removeReferenceMesh: (id) =>
      set({
        referenceMeshes: get().referenceMeshes.filter((mesh) => mesh.id !== id),
        selection: get().selection.filter((item) => item.kind !== "mesh" || item.meshId !== id),
      }),
    renameReferenceMesh(id, name) {
      // A name of nothing but spaces is ignored, and the mesh keeps its former one.
      const trimmed = name.trim();
      if (trimmed !== "") change(id, (mesh) => ({ ...mesh, name: trimmed }));
    },
    setReferenceMeshHidden: (id, hidden) => change(id, (mesh) => ({ ...mesh, hidden })),
    moveReferenceMesh: (id, transform) => change(id, (mesh) => ({ ...mesh, transform })),
    setReferenceMeshProvenance: (id, provenance) =>
      change(id, (mesh) => {
        const { provenance: former, ...rest } = mesh;
        // Null is turned into undefined to match a missing field, so clearing what is not there
        // returns the same mesh.
        if (former === (provenance ?? undefined)) return mesh;
        // Without a provenance the key is left out altogether, not set to undefined.
        return provenance ? { ...rest, provenance } : rest;
      }),
  };
}
