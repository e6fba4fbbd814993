/*
 * Finds the pair to compare in a selection and gets a body's triangles from the kernel, for the
 * panel, the command and the API alike. Meshes are stripped to positions and indices before they
 * go to a worker.
 */
import { tessellationPresets } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { meshBodyId, referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

export const NOT_TESSELLATED = "The body could not be tessellated.";

/** Without what else the record holds, which would be copied into the worker too. */
export const bareMesh = ({ positions, indices }: IndexedMesh): IndexedMesh => ({ positions, indices });

/**
 * Asks for a single body, so only the first export counts. Gives undefined if there is none, which
 * each caller turns into its own error.
 */
export async function tessellateToCompare(
  kernel: KernelClient,
  features: readonly FeatureRecord[],
  bodyId: string,
  resolution: keyof typeof tessellationPresets = "standard",
): Promise<IndexedMesh | undefined> {
  const { tolerance, angularTolerance } = tessellationPresets[resolution];
  const [exported] = await kernel.exportMesh(features, { bodyIds: [bodyId], tolerance, angularTolerance });
  return exported?.mesh;
}

/** The first body and the first reference mesh. */
export function compareTargetsFromSelection(selection: readonly SelectionItem[]): {
  readonly bodyId: string | null;
  readonly meshId: string | null;
} {
  // Meshes selected as such are given body ids, so that one test can sort both kinds. The mesh
  // "download" becomes "mesh:download" here and "download" again in the answer.
  const ids = selection.flatMap((item) => {
    if (item.kind === "mesh") return meshBodyId(item.meshId);
    return item.kind === "body" ? item.bodyId : [];
  });
  return {
    bodyId: ids.find((id) => referenceMeshIdOf(id) === null) ?? null,
    meshId: ids.map(referenceMeshIdOf).find((id) => id !== null) ?? null,
  };
}
