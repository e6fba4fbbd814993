/*
 * Forwards each action to the project file store, and turns an open that answers false into an
 * error for the caller.
 */
import type { ProjectFileActions } from "#store/project-file/project-file-actions.ts";

import { projectFileStore } from "./project-file-store.ts";

/** For agents and dropped files, which know nothing of this window. */
export const projectFileActions: ProjectFileActions = {
  hasUnsavedChanges: () => projectFileStore.getState().dirty,
  async open(text) {
    if (await projectFileStore.getState().openFromResult({ path: null, text })) return;
    // An open that was overtaken by another may leave no loadError, hence the general text.
    throw new Error(projectFileStore.getState().loadError ?? "Could not open the project");
  },
  newProject: (name) => void projectFileStore.getState().newProject(name),
  text: (projectName, options) => projectFileStore.getState().projectText(projectName, options),
  requestOpen: (load) => void projectFileStore.getState().requestOpenFile(load),
};
