import type { MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import { meshExportFormats, type MeshFormat } from "#foundation/formats/mesh-files/mesh-formats.ts";
import { PRODUCER } from "#foundation/formats/producer.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import { itemsStore } from "#store/items-store.ts";
import { notify } from "#store/notices.ts";

import { writeMeshFile } from "./mesh-writer/client.ts";
import { notifyExported } from "./notify-exported.ts";
import { saveExport, ZIP_FILE } from "./save-export.ts";

/** Exports all bodies, and the reference meshes that are shown. Answers whether a file was written. */
export async function exportModel(format: MeshFormat): Promise<boolean> {
  const state = await settledDocument();
  const meshes = state.referenceMeshes.filter(({ hidden }) => !hidden).map(meshBodyOf);
  return saveMeshFile(state, [...state.evaluation.bodies, ...meshes], {
    format,
    stlHeader: PRODUCER,
    fileName: state.projectName,
    notice: noticeOf(format),
  });
}

export async function exportBody(format: MeshFormat, bodyId: string): Promise<boolean> {
  const state = await settledDocument();
  const body = findBody(state.evaluation, bodyId);
  return body ? saveMeshFile(state, [body], { format, notice: noticeOf(format) }) : false;
}

const noticeOf = (format: MeshFormat): string => `${meshExportFormats[format].label} exported.`;

interface MeshFileOptions extends Pick<
  MeshExportRequest,
  "format" | "stlFormat" | "stlHeader" | "unit" | "transforms" | "animation"
> {
  /** A ZIP with a file for each body. */
  readonly perItem?: boolean;
  /** By default that of its only body, or else that of the project. */
  readonly fileName?: string;
  /** What the file says it holds; by default its name. */
  readonly title?: string;
  /** Told when it is saved, unless there is something to warn of. */
  readonly notice?: string;
}

/** Has the user save bodies in one file. */
export async function saveMeshFile(
  { features, rollbackBefore, referenceMeshes, projectName }: DocumentState,
  bodies: readonly ResultBody[],
  { perItem = false, notice, fileName, ...options }: MeshFileOptions,
): Promise<boolean> {
  const named = withItemNames(bodies, itemsStore.getState());
  const [only, another] = named;
  if (!only) return false;
  const name = fileName ?? (another || perItem ? projectName : only.name);
  const request = {
    title: name,
    ...options,
    bodies: named,
    features: activeFeatures(features, rollbackBefore),
    referenceMeshes,
  };
  const { label, extension, mediaType } = meshExportFormats[options.format];
  const { bytes, open } = await writeMeshFile({ request, perItem });
  const saved = await (perItem
    ? saveExport(bytes, name, ZIP_FILE)
    : saveExport(bytes, name, { label, extensions: [extension], mediaType }));
  if (!saved) return false;
  const names = open.map((body) => `"${body}"`).join(", ");
  if (names !== "") notify(`The exported mesh of ${names} has holes. Check it before printing.`, "warning");
  else if (notice !== undefined) notifyExported(notice);
  return true;
}
