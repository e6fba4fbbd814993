/*
 * Exports the model, or one body of it, as a single STL, 3MF or OBJ file. Writers register per
 * format in a shared map, and until a format has one, its exports answer false. Both export
 * functions wait for the document to settle, pick bodies and a name from that one state, and hand
 * them to a common last step, which adds the item names, runs the writer and passes the bytes to
 * the host.
 */
import { findBody } from "#foundation/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/evaluation/result-body.ts";
import { bodyDisplayName, withItemNames } from "#foundation/items/items-meta.ts";
import { meshBodyOf } from "#foundation/reference-mesh/display-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

import { getHost } from "../host/get-host.ts";

import { sanitizeProjectFileName } from "./project-file/project-file-name.ts";

/**
 * The keys also serve as file extensions, both in the file name and in the filter given to the
 * host.
 */
const FORMATS = {
  stl: { name: "STL", mediaType: "model/stl" },
  "3mf": { name: "3MF", mediaType: "model/3mf" },
  obj: { name: "OBJ", mediaType: "model/obj" },
} as const;
export type ModelFormat = keyof typeof FORMATS;

/** Writes bodies into one file, with the credits that their sources ask for. */
type WriteModel = (bodies: readonly ResultBody[], state: DocumentState) => Promise<Uint8Array<ArrayBuffer>>;

const writers = new Map<ModelFormat, WriteModel>();

/** The module that knows a format brings its writer. */
export function setModelWriter(format: ModelFormat, write: WriteModel): void {
  // A second writer for the same format replaces the first.
  writers.set(format, write);
}

export const canWriteModel = (format: ModelFormat): boolean => writers.has(format);

/** Exports all bodies, and the reference meshes that are shown. Answers whether a file was written. */
export async function exportModel(format: ModelFormat): Promise<boolean> {
  const state = await settledDocument();
  const meshes = state.referenceMeshes.filter(({ hidden }) => !hidden).map(meshBodyOf);
  return writeBodies(format, state, [...state.evaluation.bodies, ...meshes], state.projectName);
}

export async function exportBody(format: ModelFormat, bodyId: string): Promise<boolean> {
  const state = await settledDocument();
  const body = findBody(state.evaluation, bodyId);
  // An id that the settled evaluation doesn't have writes nothing and answers false.
  return body ? writeBodies(format, state, [body], bodyDisplayName(body, itemsStore.getState())) : false;
}

/** The model as it is after the latest edit. */
async function settledDocument(): Promise<DocumentState> {
  await documentStore.getState().whenSettled();
  // Fetched anew, because a state taken before the wait could still hold the evaluation from
  // before the edit.
  return documentStore.getState();
}

async function writeBodies(
  format: ModelFormat,
  state: DocumentState,
  bodies: readonly ResultBody[],
  name: string,
): Promise<boolean> {
  const write = writers.get(format);
  // An empty list is possible: a model without bodies whose reference meshes are all hidden.
  if (!write || bodies.length === 0) return false;
  const bytes = await write(withItemNames(bodies, itemsStore.getState()), state);
  const { name: formatName, mediaType } = FORMATS[format];
  const filters = [{ name: formatName, extensions: [format] }];
  const file = await getHost().files.exportBinary(
    bytes,
    `${sanitizeProjectFileName(name)}.${format}`,
    filters,
    mediaType,
  );
  // A writer or host that throws rejects the export; false is kept for the cases where no file
  // came about without an error.
  return file !== null;
}
