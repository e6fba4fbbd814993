/*
 * Shows the modal in which the user picks what a merge keeps and starts it. The switches, the
 * progress and the last refusal live in mergeHistoryDialogStore, so this component holds no state
 * of its own. The counts and the "Not kept" sentence come from the document store and follow the
 * model while the dialog is up.
 */
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useCloseWithProject } from "#interface/kit/layers/use-close-with-project.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { mergeHistoryDialogStore } from "./merge-dialog.ts";
import { notKeptText } from "./not-kept.ts";

import "./merge-history-dialog.css";

/**
 * Reads the store at the time of the call, so it works outside a render. It changes neither the
 * merging flag nor a running merge: opened again before the end, the dialog still shows "Merging".
 */
const close = (): void => mergeHistoryDialogStore.getState().setOpen(false);

export function MergeHistoryDialog(): ReactNode {
  const dialog = useSelected(mergeHistoryDialogStore, (state) => state);
  const stepCount = useSelected(documentStore, (state) => state.features.length);
  const variableCount = useSelected(documentStore, (state) => state.parameters.length);
  // Worked out only while the dialog is open, as the component stays subscribed to the document
  // when closed.
  const notKept = useSelected(documentStore, ({ features, evaluation }) =>
    dialog.open ? notKeptText(features, evaluation) : "",
  );
  // The texts and counts describe one project, so the dialog must not outlive it.
  useCloseWithProject(close);
  return (
    <ModalDialog
      open={dialog.open}
      title="Merge History"
      className="kor-merge-dialog"
      onClose={close}
      actions={
        <>
          <Button variant="quiet" onClick={close}>
            Cancel
          </Button>
          <Button variant="primary" loading={dialog.merging} loadingLabel="Merging" onClick={() => void dialog.merge()}>
            Merge
          </Button>
        </>
      }
    >
      <p>
        {`The ${stepCount} History steps become one step with the current bodies (names and colours kept). Features can no longer be edited; Undo brings them back.`}
      </p>
      {notKept !== "" && <p>{`Not kept: ${notKept}.`}</p>}
      <Checkbox
        label="Keep sketches (on fixed planes, projections unlinked)"
        checked={dialog.keepSketches}
        onChange={({ target }) => dialog.setKeepSketches(target.checked)}
      />
      <Checkbox
        label={`Keep variables (${variableCount}); otherwise formulas keep their values`}
        checked={dialog.keepVariables}
        onChange={({ target }) => dialog.setKeepVariables(target.checked)}
      />
      {dialog.error !== null && <Callout>{dialog.error}</Callout>}
    </ModalDialog>
  );
}
