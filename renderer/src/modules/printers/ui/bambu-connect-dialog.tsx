/*
 * Shows the last slice with a checklist and hands it to Bambu Connect. The inner component is
 * mounted only while the store says that the dialog is open, so its progress and its error start
 * afresh at each opening. Success closes the dialog with a notice, while a failure leaves it open
 * and shows the reason.
 */
import { type ReactNode, useState } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { FormSection } from "#interface/kit/fields/form.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useCloseWithProject } from "#interface/kit/layers/use-close-with-project.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { BAMBU_CONNECT_CHECKLIST } from "../bambu-checklist.ts";
import { sliceStore } from "../slice-store.ts";
import { sliceSummaryLine } from "../slice-texts.ts";

import "./printers.css";

const close = (): void => sliceStore.getState().setBambuOpen(false);

export const BambuConnectDialog = (): ReactNode =>
  useSelected(sliceStore, ({ bambuOpen }) => bambuOpen) && <OpenBambuDialog />;

function OpenBambuDialog(): ReactNode {
  // Can turn null while the dialog is open, since a change of project clears it; the button is
  // then disabled.
  const last = useSelected(sliceStore, (state) => state.last);
  const [isOpening, setOpening] = useState(false);
  const [error, setError] = useState<string | null>(null);
  useCloseWithProject(close);
  const send = async (): Promise<void> => {
    setOpening(true);
    // Refusals and rejected calls both come back as text, so no catch is needed for the button to
    // leave its loading state.
    const failure = await sliceStore.getState().sendToBambuConnect();
    setOpening(false);
    // Set before the return below, so that a success also clears the message of an earlier failed
    // attempt.
    setError(failure);
    if (failure !== null) return;
    notify("Opened in Bambu Connect: choose the printer and start the print there.");
    close();
  };
  return (
    <ModalDialog
      open
      title="Send to Bambu Connect"
      className="kor-printers-dialog"
      onClose={close}
      actions={
        <>
          <Button variant="quiet" onClick={close}>
            Cancel
          </Button>
          <Button
            variant="primary"
            disabled={!last}
            loading={isOpening}
            loadingLabel="Opening"
            onClick={() => void send()}
          >
            Open in Bambu Connect
          </Button>
        </>
      }
    >
      <p className="ov-hint">
        {last ? `“${last.slicedName}.gcode.3mf” (${sliceSummaryLine(last.summary)})` : "Nothing sliced."}
      </p>
      <FormSection title="Before you print">
        <ul>
          {BAMBU_CONNECT_CHECKLIST.map((line) => (
            <li key={line}>{line}</li>
          ))}
        </ul>
      </FormSection>
      {error !== null && <Callout tone="warning">{error}</Callout>}
    </ModalDialog>
  );
}
