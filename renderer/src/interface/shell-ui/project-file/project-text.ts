/*
 * Builds the text of a project file from the document, the open sketch and the state that
 * registered savers contribute. Long texts are taken out before serializing and put back into the
 * finished JSON, so one `texts` object has to serve the whole call.
 */
import { serializeProject } from "#foundation/model/project-file/write-project.ts";
import { saveReferenceMeshes } from "#foundation/model/reference-mesh/stored-meshes.ts";
import type { DocumentFields } from "#store/document/document-state.ts";
import { collectSavedState } from "#store/project-file/saver-registry.ts";

import { longTexts } from "./long-texts.ts";
import { withOpenSketch } from "./open-sketch.ts";

const APP_VERSION = "0.1.0-phase1";

interface TextOptions {
  readonly createdAt: string;
  readonly thumbnail?: string | null;
}

/** The project file of the document as it is now, whatever changes while its meshes are packed. */
export async function projectText(document: DocumentFields, options: TextOptions): Promise<string> {
  const { fields, viewState } = collectSavedState();
  const { projectName, parameters } = document;
  // Read before the await, since the open sketch lives in a store that can change meanwhile.
  const features = withOpenSketch(document);
  const referenceMeshes = await saveReferenceMeshes(document.referenceMeshes);
  const texts = longTexts();
  // Savers' fields are spread first, so a named field below wins over one of the same name.
  const json = serializeProject({
    ...Object.fromEntries(Object.entries(fields).map(([key, value]) => [key, texts.takeOutOf(value)])),
    viewState,
    referenceMeshes: texts.takeOut(referenceMeshes),
    projectName,
    features: texts.takeOut(features),
    parameters,
    appVersion: APP_VERSION,
    ...options,
  });
  return texts.putBack(json);
}
