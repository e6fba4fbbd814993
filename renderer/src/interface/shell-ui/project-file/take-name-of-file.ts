import { nameByFile } from "./project-file-name.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";

/** Names a project after its file unless somebody has named it. That is no change to save. */
export function takeNameOfFile({ document, changes, initialName }: ProjectFileRuntime, path: string | null): void {
  const { projectName, setProjectName } = document.getState();
  if (projectName === initialName) changes.whileLoading(() => setProjectName(nameByFile(path)));
}
