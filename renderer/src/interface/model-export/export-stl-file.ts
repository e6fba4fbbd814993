import { fileStems } from "#foundation/basics/text/file-stem.ts";
import type { MeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import { itemsStore } from "#store/items-store.ts";

import { saveMeshFile } from "./export-model.ts";
import { bodiesInScope, type ExportScope } from "./export-scope.ts";
import { withResolution } from "./with-resolution.ts";

/** "each" writes a file for every body, the others one file. */
export type StlExportScope = ExportScope | "each";

interface ChosenMeshes {
  readonly scope: StlExportScope;
  readonly resolution: MeshResolution;
}

export interface StlExportRequest extends ChosenMeshes {
  readonly format: "binary" | "ascii";
}

/** Answers how many files were saved: the first one that the user cancels is the last. */
export async function exportStlFile(
  { format: stlFormat, ...chosen }: StlExportRequest,
  kernel: KernelClient | null,
  signal?: AbortSignal,
): Promise<number> {
  const state = await settledDocument();
  const bodies = await chosenBodies(state, chosen, kernel, signal);
  if (bodies.length === 0) throw new Error("No bodies to export.");
  signal?.throwIfAborted();
  if (chosen.scope !== "each") return (await saveMeshFile(state, bodies, { format: "stl", stlFormat })) ? 1 : 0;
  const titles = withItemNames(bodies, itemsStore.getState()).map(({ name }) => name);
  // The copies of two patterns can have the same names: one file would replace the other.
  const stems = fileStems(titles, "Model");
  for (const [saved, body] of bodies.entries()) {
    const [title = "", fileName = ""] = [titles[saved], stems[saved]];
    // oxlint-disable-next-line no-await-in-loop -- the user is asked for one place after the other
    if (!(await saveMeshFile(state, [body], { format: "stl", stlFormat, title, fileName }))) return saved;
  }
  return bodies.length;
}

/** What the export would write of each body. */
export async function countExportTriangles(
  chosen: ChosenMeshes,
  kernel: KernelClient | null,
  signal?: AbortSignal,
): Promise<readonly { readonly id: string; readonly name: string; readonly triangles: number }[]> {
  const bodies = await chosenBodies(await settledDocument(), chosen, kernel, signal);
  return withItemNames(bodies, itemsStore.getState()).map(({ id, name, mesh }) => ({
    id,
    name,
    triangles: mesh.indices.length / 3,
  }));
}

/** Reference meshes take no part. */
function chosenBodies(
  state: DocumentState,
  { scope, resolution }: ChosenMeshes,
  kernel: KernelClient | null,
  signal?: AbortSignal,
): Promise<readonly ResultBody[]> {
  const bodies = bodiesInScope(state, scope === "each" ? "all" : scope);
  return withResolution(bodies, resolution, activeFeatures(state.features, state.rollbackBefore), kernel, signal);
}
