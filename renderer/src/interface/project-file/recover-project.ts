/*
 * Offers the copies of unsaved work that earlier runs left, one at a time from the newest.
 * checkRecovery judges the text of a copy and puts real work into recoveryOffer, where it waits to
 * be restored, postponed or dismissed. Dismissing deletes the copy and checks again, so the next
 * older one gets its turn.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { PROJECT_FORMAT_ID, type ProjectDocument } from "#foundation/model/document/project-document.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";

import { showProjectText } from "./open-project.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";
import type { ProjectFileState } from "./project-file-state.ts";
import { failureText, storedMeshesOf } from "./read-project-text.ts";

type RecoveryActions = Pick<
  ProjectFileState,
  "checkRecovery" | "restoreRecovery" | "postponeRecovery" | "dismissRecovery"
>;

export function recoveryActions(runtime: ProjectFileRuntime): RecoveryActions {
  const { get, set, changes, recovery } = runtime;
  const offerNext = async (): Promise<void> => {
    // Goes on only after a successful deletion; otherwise the same copy would be found again
    // without end.
    if (await recovery.discardEarlier()) await get().checkRecovery();
  };
  return {
    async checkRecovery() {
      const copy = await recovery.findEarlier();
      if (!copy) return;
      const content = contentOf(copy.text);
      // Garbage is deleted at once. An empty project is deleted only when findEarlier(1) shows an
      // older copy beneath it.
      if (content === "work") set({ recoveryOffer: copy });
      else if (content === "garbage" || (await recovery.findEarlier(1))) await offerNext();
    },
    async restoreRecovery() {
      const { recoveryOffer } = get();
      if (!recoveryOffer) return;
      try {
        // On false the offer stays, so the user can try again.
        if (!(await showProjectText(runtime, recoveryOffer.text))) return;
      } catch (error) {
        set({ recoveryOffer: null, loadError: failureText(error, "Could not recover the autosaved copy") });
        return;
      }
      // From here on the copy belongs to this run, and drop clears it once the work is saved.
      recovery.adoptEarlier();
      changes.setSaved(null);
      set({ recoveryOffer: null, dirty: true });
    },
    postponeRecovery: () => set({ recoveryOffer: null }),
    async dismissRecovery() {
      set({ recoveryOffer: null });
      await offerNext();
    },
  };
}

/** A project that this version can't read counts as work: it is offered, and trying to recover it tells the reason. */
function contentOf(text: string): "work" | "nothing" | "garbage" {
  try {
    // The check for work stays inside the try, because validating the stored meshes can throw as
    // well.
    return hasWork(parseProjectFile(text)) ? "work" : "nothing";
  } catch {
    return isProjectText(text) ? "work" : "garbage";
  }
}

const hasWork = (project: ProjectDocument): boolean =>
  project.features.length > 0 || project.parameters.length > 0 || storedMeshesOf(project).length > 0;

function isProjectText(text: string): boolean {
  try {
    const data: unknown = JSON.parse(text);
    return isRecord(data) && data.format === PROJECT_FORMAT_ID;
  } catch {
    return false;
  }
}
