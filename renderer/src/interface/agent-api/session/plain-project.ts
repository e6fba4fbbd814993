/*
 * Gives project access that rests on the document store alone: it starts, opens and writes out a
 * project as text.
 */
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { projectText } from "#interface/project-file/project-text.ts";
import { loadOptionsOf } from "#interface/project-file/read-project-text.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { loadSavedState } from "#store/project-file/saver-registry.ts";

import type { ProjectAccess } from "./session-host.ts";

/** For hosts that keep no project file: only the document is replaced, and what is saved with it. */
export const plainProject = ({ getState }: DocumentStore): ProjectAccess => ({
  newProject(projectName) {
    if (getState().loadDocument([], { projectName })) loadSavedState(null);
  },
  async open(text) {
    const project = parseProjectFile(text);
    // All that can fail on the text comes before the document is replaced.
    const options = await loadOptionsOf(project);
    // Saved state follows only if the store took the document, so the two stay of one project.
    if (getState().loadDocument(project.features, options)) loadSavedState(project);
  },
  text(projectName = getState().projectName) {
    return projectText({ ...getState(), projectName }, { createdAt: new Date().toISOString() });
  },
});
