import { fileStem } from "#foundation/basics/text/file-stem.ts";
import { exportMeshFile } from "#foundation/formats/mesh-files/export-mesh-file.ts";
import type { MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import { meshExportFormats, type MeshFormat } from "#foundation/formats/mesh-files/mesh-formats.ts";
import { isClosedMesh } from "#foundation/geometry/is-closed-mesh.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/evaluation/active-features.ts";
import { itemsStore } from "#store/items-store.ts";
import { notify } from "#store/notices.ts";

import { getHost } from "../host/get-host.ts";

/** Exports all bodies, and the reference meshes that are shown. Answers whether a file was written. */
export async function exportModel(format: MeshFormat): Promise<boolean> {
  const state = await settledDocument();
  const meshes = state.referenceMeshes.filter(({ hidden }) => !hidden).map(meshBodyOf);
  return saveMeshFile(state, [...state.evaluation.bodies, ...meshes], { format });
}

export async function exportBody(format: MeshFormat, bodyId: string): Promise<boolean> {
  const state = await settledDocument();
  const body = findBody(state.evaluation, bodyId);
  return body ? saveMeshFile(state, [body], { format }) : false;
}

/** The model as it is after the latest edit. */
export async function settledDocument(): Promise<DocumentState> {
  await documentStore.getState().whenSettled();
  return documentStore.getState();
}

/** Has the user save bodies in one file, called after its only body or else after the project. */
export async function saveMeshFile(
  { features, rollbackBefore, referenceMeshes, projectName }: DocumentState,
  bodies: readonly ResultBody[],
  options: Pick<MeshExportRequest, "format" | "stlFormat">,
): Promise<boolean> {
  const named = withItemNames(bodies, itemsStore.getState());
  const [only, another] = named;
  if (!only) return false;
  const title = another ? projectName : only.name;
  const { label, extension, mediaType } = meshExportFormats[options.format];
  const file = await getHost().files.exportBinary(
    exportMeshFile({
      ...options,
      bodies: named,
      features: activeFeatures(features, rollbackBefore),
      referenceMeshes,
      title,
    }),
    `${fileStem(title, "Model")}.${extension}`,
    [{ name: label, extensions: [extension] }],
    mediaType,
  );
  if (file === null) return false;
  const open = named.filter(({ mesh }) => !isClosedMesh(mesh)).map(({ name }) => `"${name}"`);
  if (open.length > 0)
    notify(`The exported mesh of ${open.join(", ")} has holes. Check it before printing.`, "warning");
  return true;
}
