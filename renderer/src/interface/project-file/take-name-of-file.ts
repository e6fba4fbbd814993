import { nameByFile, UNTITLED } from "./project-file-name.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";

/** Nobody has named the project, or it is called like its file. */
export function isNamedByFile({ document, get, initialName }: ProjectFileRuntime): boolean {
  const { projectName } = document.getState();
  return projectName === initialName || projectName === nameByFile(get().filePath);
}

/** Before the file's place is taken over, names such a project after the file. That is no change to save. */
export function takeNameOfFile(runtime: ProjectFileRuntime, path: string | null): void {
  const { document, changes } = runtime;
  if (isNamedByFile(runtime)) changes.whileLoading(() => document.getState().setProjectName(nameByFile(path)));
  // From now on the user may give it that name.
  if (path !== null) runtime.initialName = UNTITLED;
}
