import type { ReactNode } from "react";

import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { PendingAction } from "./project-file/project-file-state.ts";
import { projectFileStore } from "./project-file/project-file-store.ts";
import { QuestionDialog } from "./question-dialog.tsx";

const ACTIONS: Readonly<Record<PendingAction, string>> = {
  new: "starting a new project",
  template: "starting a new project",
  open: "opening another project",
  openFile: "opening another project",
  close: "closing",
};

/** Asks before something loses what has not been saved. */
export function UnsavedChangesDialog(): ReactNode {
  const action = useSelected(projectFileStore, (state) => state.pendingAction);
  const projectName = useSelected(documentStore, (state) => state.projectName);
  if (!action) return null;
  const { confirmDiscard, cancelPending, saveThenProceed } = projectFileStore.getState();
  return (
    <QuestionDialog
      title="Unsaved changes"
      text={`${projectName} has unsaved changes. Save before ${ACTIONS[action]}?`}
      answers={[
        { label: "Don’t save", choose: () => void confirmDiscard() },
        { label: "Cancel", choose: cancelPending },
        { label: "Save", choose: () => void saveThenProceed() },
      ]}
      onDismiss={cancelPending}
    />
  );
}
