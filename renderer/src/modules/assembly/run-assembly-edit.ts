import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { AssemblyEditError } from "#foundation/model/assembly/edit-error.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { notify } from "#store/notices.ts";

/** Tells the user of a refusal, and answers false then. */
export function runAssemblyEdit(action: () => void): boolean {
  try {
    action();
    return true;
  } catch (error) {
    if (!(error instanceof AssemblyEditError)) throw error;
    notify(error.message, "warning");
    return false;
  }
}

/** One step of undo, or a warning. */
export const changeAssembly = (edit: (assembly: Assembly) => Assembly): boolean =>
  runAssemblyEdit(() => commitAssembly(edit(currentAssembly())));
