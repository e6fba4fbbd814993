import { errorText } from "#foundation/basics/text/error-text.ts";
import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import { ProjectFileError } from "#foundation/model/document/validation-context.ts";
import { FIELD_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { MeshPayloadTooLargeError } from "#foundation/model/reference-mesh/mesh-payload.ts";
import {
  REFERENCE_MESHES_FIELD,
  type StoredReferenceMesh,
} from "#foundation/model/reference-mesh/reference-mesh-field.ts";
import { loadReferenceMeshes } from "#foundation/model/reference-mesh/stored-meshes.ts";
import type { LoadOptions } from "#store/document/document-state.ts";

/** Empty when the project has none. */
export const storedMeshesOf = ({ referenceMeshes = [] }: ProjectDocument): readonly StoredReferenceMesh[] =>
  REFERENCE_MESHES_FIELD.validate(referenceMeshes, FIELD_CONTEXT);

/** What the document takes over of a project beside its steps. */
export async function loadOptionsOf(project: ProjectDocument): Promise<LoadOptions> {
  const { projectName, parameters } = project;
  const referenceMeshes = await loadReferenceMeshes(storedMeshesOf(project));
  return { projectName, parameters, referenceMeshes, mentions: { ...project, features: [] } };
}

/** For the user: what a file itself is to blame for is already said in full. */
export function failureText(error: unknown, what: string): string {
  if (error instanceof ProjectFileError || error instanceof MeshPayloadTooLargeError) return error.message;
  return `${what}: ${errorText(error)}`;
}

/** What stands in the way of opening the text again, or null. */
export function readingProblem(text: string): string | null {
  try {
    parseProjectFile(text);
    return null;
  } catch (error) {
    return failureText(error, "The file can't be read");
  }
}
