/*
 * Replaces the open project with an empty one or with one read from text. Both ways go through
 * replaceProject and raise a shared count, by which a text still being prepared notices that a
 * later request has overtaken it.
 */
import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { uiStore } from "#interface/shell-ui/ui-store.ts";

import { UNTITLED } from "./project-file-name.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";
import type { ProjectFileState } from "./project-file-state.ts";
import { failureText, loadOptionsOf } from "./read-project-text.ts";
import { replaceProject } from "./replace-project.ts";
import { takeNameOfFile } from "./take-name-of-file.ts";

/** Answers null when the project was not taken over, for a reason that the user knows already. */
export async function showProjectText(runtime: ProjectFileRuntime, text: string): Promise<ProjectDocument | null> {
  // Raised before parsing, so even an unreadable text makes an earlier one that is still waiting
  // give up.
  runtime.wishes += 1;
  const wish = runtime.wishes;
  const project = parseProjectFile(text);
  const options = await loadOptionsOf(project);
  // With the count at 0, two texts opened in quick succession get 1 and 2. When the first resumes,
  // 1 differs from 2 and it answers null before touching the document.
  if (wish !== runtime.wishes || !replaceProject(runtime, project.features, options, project)) return null;
  uiStore.getState().setHomeOpen(false);
  return project;
}

export function openActions(runtime: ProjectFileRuntime): Pick<ProjectFileState, "newProject" | "openFromResult"> {
  const { set, host, recovery } = runtime;
  return {
    newProject(name = UNTITLED, { keepHome = false } = {}) {
      if (!replaceProject(runtime, [], { projectName: name }, null)) return false;
      // Raised only once the project has been replaced: a refusal leaves a text that is being
      // opened free to finish.
      runtime.wishes += 1;
      void recovery.drop();
      if (!keepHome) uiStore.getState().setHomeOpen(false);
      return true;
    },
    async openFromResult({ path, text }) {
      set({ loadError: null });
      try {
        const project = await showProjectText(runtime, text);
        if (!project) return false;
        takeNameOfFile(runtime, path);
        set({ filePath: path, lastSavedAt: project.modifiedAt });
      } catch (error) {
        set({ loadError: failureText(error, "Could not open this project") });
        return false;
      }
      void recovery.drop();
      // That the list of recent files misses one is no reason to complain.
      const { recentFiles } = host();
      if (path !== null) recentFiles?.confirmOpened(path).catch(() => {});
      return true;
    },
  };
}
