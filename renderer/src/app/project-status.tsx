/*
 * Shows the top bar from two stores: the document store gives the project's name and the kernel's
 * state, the project file store gives unsaved changes and load errors.
 */
import type { ReactNode } from "react";

import { Callout } from "#interface/kit/callout.tsx";
import { projectFileStore } from "#interface/shell-ui/project-file/project-file-store.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

/** The project's name, and what keeps it from being shown. */
export function ProjectStatus(): ReactNode {
  const projectName = useSelected(documentStore, (state) => state.projectName);
  // Both have to hold: a kernel that is ready but left an evaluation error still gets its message
  // shown, while a loading kernel shows it without any error.
  const isWell = useSelected(
    documentStore,
    (state) => state.kernelStatus === "ready" && state.evaluationError === null,
  );
  const kernelMessage = useSelected(documentStore, (state) => state.kernelMessage);
  const isChanged = useSelected(projectFileStore, (state) => state.dirty);
  const loadError = useSelected(projectFileStore, (state) => state.loadError);
  return (
    <header data-chrome="top-bar">
      <h1 data-project-name="">
        {projectName}
        {isChanged && " •"}
      </h1>
      {!isWell && <output className="ov-hint">{kernelMessage}</output>}
      {loadError !== null && <Callout>{loadError}</Callout>}
    </header>
  );
}
