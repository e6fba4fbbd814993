/*
 * Asks what to do with a recovery copy: recover it, discard it, or put the decision off by closing
 * the dialog. The offer and the actions come from the project file store, so the dialog goes away
 * when the offer does.
 */
import { useRef, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "./ui-store.ts";

/** Offers unsaved work of an earlier run that did not end as it should. */
export function RecoveryDialog(): ReactNode {
  const offer = useSelected(projectFileStore, (state) => state.recoveryOffer);
  // Takes the initial focus, so pressing Enter at once recovers the work and doesn't discard it.
  const recover = useRef<HTMLButtonElement>(null);
  // Keeps this from covering the question about unsaved changes; the offer stays in the store
  // meanwhile.
  const isAsking = useSelected(projectFileStore, (state) => state.pendingAction !== null);
  // Home shows the offer itself.
  const homeOpen = useSelected(uiStore, (state) => state.homeOpen);
  // Has to follow all the hooks, which React needs in the same order on every render.
  if (!offer || homeOpen || isAsking) return null;
  const { dismissRecovery, postponeRecovery, requestRecovery } = projectFileStore.getState();
  const when = new Date(offer.when).toLocaleString();
  return (
    <ModalDialog
      open
      title="Recover unsaved changes?"
      initialFocusRef={recover}
      onClose={postponeRecovery}
      actions={
        <>
          <Button onClick={() => void dismissRecovery()}>Discard</Button>
          <Button ref={recover} variant="primary" onClick={() => void requestRecovery()}>
            Recover
          </Button>
        </>
      }
    >
      <p>An autosaved copy from {when} was found. Recover it, or discard it and keep the current document?</p>
    </ModalDialog>
  );
}
