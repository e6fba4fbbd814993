import { sameArrays, type ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import { addedSince } from "./turns/assistant-turn.ts";

/** Those that a step generates come and go with it; reliefs are the user's and the agent's own work. */
const ownMeshes = (meshes: readonly ReferenceMesh[]): readonly ReferenceMesh[] =>
  meshes.filter(({ derivedFrom }) => derivedFrom === undefined || derivedFrom === "relief");

/** Whether meshes or reliefs were made, reshaped or removed, which no undo takes back. */
export function hasMeshChanges(start: readonly ReferenceMesh[], now: readonly ReferenceMesh[]): boolean {
  const [before, after] = [ownMeshes(start), ownMeshes(now)];
  const former = new Map(before.map((mesh) => [mesh.id, mesh]));
  return (
    addedSince(before, after).length > 0 ||
    after.some((mesh) => {
      const known = former.get(mesh.id);
      return !known || !sameArrays(known, mesh);
    })
  );
}
