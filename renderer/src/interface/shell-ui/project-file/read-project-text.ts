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

/** Empty when the project has none. */
export const storedMeshesOf = ({ referenceMeshes = [] }: ProjectDocument): readonly StoredReferenceMesh[] =>
  REFERENCE_MESHES_FIELD.validate(referenceMeshes, FIELD_CONTEXT);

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
