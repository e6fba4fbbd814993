/*
 * Writes motion studies and DOF limits into the assembly document. Each edit builds a patch from
 * the current state and passes it through one function, which throws when the store refuses it, so
 * callers must expect a MotionEditError.
 */
import type { AssemblyDocument, Range } from "#foundation/model/assembly/assembly-document.ts";
import type { MotionStudy } from "#foundation/model/motion/motion-study.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { documentStore } from "#store/document/document-store.ts";

import { setDofLimits } from "./dof-limits.ts";
import { MotionEditError } from "./motion-errors.ts";
import { checkedStudies } from "./study-edits.ts";

export const currentStudies = (): readonly MotionStudy[] => documentStore.getState().assemblyDocument.motionStudies;

/**
 * The store answers with a falsy value when it can't take the patch; that becomes a "conflict"
 * error, so a refused edit can't pass for a done one.
 */
function commit(what: string, patch: Partial<AssemblyDocument>): void {
  if (documentStore.getState().commitAssemblyDocument(patch)) return;
  const message = `${what} cannot change right now: finish the running tool, sketch or agent turn first`;
  throw new MotionEditError(message, "conflict");
}

/** One step of undo, as are the others. */
const commitMotionStudies = (studies: readonly MotionStudy[]): void =>
  commit("Motion studies", { motionStudies: checkedStudies(studies) });

/** In the place of the one with its id, or else at the end. */
export function commitMotionStudy(study: MotionStudy): MotionStudy {
  const studies = currentStudies();
  const index = studies.findIndex(({ id }) => id === study.id);
  // A new study has index -1, where the lookup gives undefined, so it is appended. The very same
  // object in its place commits nothing and so leaves no undo step.
  if (studies[index] !== study) commitMotionStudies(index < 0 ? [...studies, study] : studies.with(index, study));
  return study;
}

export const deleteMotionStudy = (study: MotionStudy): void =>
  commitMotionStudies(currentStudies().filter(({ id }) => id !== study.id));

export const commitDofLimits = (dof: string, limits: Range): void =>
  commit("The limits", { assembly: setDofLimits(currentAssembly(), dof, limits) });
