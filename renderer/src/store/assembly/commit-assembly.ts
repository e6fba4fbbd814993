import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { validateAssembly } from "#foundation/model/assembly/validate-assembly.ts";
import { ProjectFileError } from "#foundation/model/document/validation-context.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import { pruneTracks } from "#foundation/model/motion/prune-tracks.ts";
import { documentStore } from "#store/document/document-store.ts";

export const currentAssembly = (): Assembly => documentStore.getState().assemblyDocument.assembly;

/** Turns what a validator of the project file finds into a refused edit. */
export function refusingMalformed<Value>(validate: () => Value): Value {
  try {
    return validate();
  } catch (error) {
    if (!(error instanceof ProjectFileError)) throw error;
    return refuseEdit(error.message.replace(/^Invalid project file at /u, ""));
  }
}

/**
 * One step of undo, with the tracks that motion studies lose. Refuses what the project file could not hold, such as a
 * name that is too long.
 */
export function commitAssembly(assembly: Assembly): void {
  if (assembly === currentAssembly()) return;
  refusingMalformed(() => validateAssembly(assembly, FEATURE_CONTEXT));
  const document = documentStore.getState();
  const motionStudies = pruneTracks(document.assemblyDocument.motionStudies, currentAssembly(), assembly);
  if (document.commitAssemblyDocument({ assembly, motionStudies })) return;
  refuseEdit("The assembly cannot change right now: finish the running tool or sketch first", "conflict");
}
