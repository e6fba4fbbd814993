import { serializeProject } from "#foundation/model/project-file/write-project.ts";
import { saveReferenceMeshes } from "#foundation/model/reference-mesh/stored-meshes.ts";
import type { DocumentFields } from "#store/document/document-state.ts";
import { collectSavedState } from "#store/project-file/saver-registry.ts";

import { longTexts } from "./long-texts.ts";
import { withOpenSketch } from "./open-sketch.ts";

const APP_VERSION = "0.1.0-phase1";

interface TextOptions {
  readonly createdAt: string;
  readonly thumbnail?: string | null | Promise<string | null>;
  readonly namedByFile?: boolean;
}

/** Joined like this, long parts are not copied until somebody reads the text. */
export const projectText = async (document: DocumentFields, options: TextOptions): Promise<string> =>
  (await projectTextParts(document, options)).reduce((text, part) => text + part);

/**
 * The project file of the document as it is now, whatever changes while its meshes are packed and its picture is drawn.
 * Whoever only passes it on spares the window the joining, which takes long for photos.
 */
export async function projectTextParts(
  document: DocumentFields,
  { createdAt, thumbnail, namedByFile }: TextOptions,
): Promise<readonly string[]> {
  const { fields, viewState } = collectSavedState();
  const { projectName, parameters } = document;
  const features = withOpenSketch(document);
  const [referenceMeshes, picture] = await Promise.all([saveReferenceMeshes(document.referenceMeshes), thumbnail]);
  const texts = longTexts();
  const json = serializeProject({
    ...Object.fromEntries(Object.entries(fields).map(([key, value]) => [key, texts.takeOutOf(value)])),
    viewState,
    referenceMeshes: referenceMeshes.map((mesh) => Object.assign({}, mesh, { data: texts.markFor(mesh.data) })),
    projectName,
    namedByFile,
    features: texts.takeOut(features),
    parameters,
    appVersion: APP_VERSION,
    createdAt,
    thumbnail: picture ?? null,
  });
  return texts.putBack(json);
}
