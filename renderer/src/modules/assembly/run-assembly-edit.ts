import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { AssemblyEditError } from "#foundation/model/assembly/edit-error.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { doOrExplain } from "#store/notices.ts";

/** Tells the user of a refusal, and answers false then. */
export const runAssemblyEdit = (action: () => void): boolean => doOrExplain(AssemblyEditError, action);

/** One step of undo, or a warning. */
export const changeAssembly = (edit: (assembly: Assembly) => Assembly): boolean =>
  runAssemblyEdit(() => commitAssembly(edit(currentAssembly())));
