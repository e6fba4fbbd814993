/*
 * Shows a modal question while the project file store has a pending action, and nothing otherwise.
 * The three buttons and closing the dialog hand the decision back to that store, which is expected
 * to clear the action; the dialog keeps no open state of its own.
 */
import { useRef, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import type { PendingAction } from "#interface/project-file/project-file-state.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

/**
 * Completes the sentence "Save before …?", so each text has to fit after "before". The Record type
 * makes a new kind of pending action a type error until it has a text.
 */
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
  const save = useRef<HTMLButtonElement>(null);
  // Comes after the hooks, since React needs the same hooks in each render.
  if (!action) return null;
  const { confirmDiscard, cancelPending, saveThenProceed } = projectFileStore.getState();
  return (
    <ModalDialog
      open
      title="Unsaved changes"
      initialFocusRef={save}
      onClose={cancelPending}
      actions={
        <>
          <Button onClick={() => void confirmDiscard()}>Don’t save</Button>
          <Button onClick={cancelPending}>Cancel</Button>
          <Button ref={save} variant="primary" onClick={() => void saveThenProceed()}>
            Save
          </Button>
        </>
      }
    >
      <p>{`${projectName} has unsaved changes. Save before ${ACTIONS[action]}?`}</p>
    </ModalDialog>
  );
}
