import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { validateAssembly } from "#foundation/model/assembly/validate-assembly.ts";
import { ProjectFileError } from "#foundation/model/document/validation-context.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";

import { documentStore } from "../document/document-store.ts";

export const currentAssembly = (): Assembly => documentStore.getState().assemblyDocument.assembly;

/** One step of undo. Refuses what the project file could not hold, such as a name that is too long. */
export function commitAssembly(assembly: Assembly): void {
  if (assembly === currentAssembly()) return;
  try {
    validateAssembly(assembly, FEATURE_CONTEXT);
  } catch (error) {
    if (!(error instanceof ProjectFileError)) throw error;
    refuseEdit(error.message.replace(/^Invalid project file at /u, ""));
  }
  if (documentStore.getState().commitAssemblyDocument({ assembly })) return;
  refuseEdit("The assembly cannot change right now: finish the running tool or sketch first", "conflict");
}
