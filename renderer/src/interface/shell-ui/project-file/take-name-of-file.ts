import { nameByFile } from "./project-file-name.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";

/** Names a project after its file unless somebody has named it. That is no change to save. */
export function takeNameOfFile({ document, changes, initialName }: ProjectFileRuntime, path: string | null): void {
  const state = document.getState();
  if (state.projectName === initialName) changes.whileLoading(() => state.setProjectName(nameByFile(path)));
}
