/*
 * Offers to recover autosaved work after the app closed unexpectedly. The card shows as long as
 * the project file store holds an offer, and both buttons leave the work to that store, so nothing
 * is decided or kept here.
 */
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { useSelected } from "#store/use-selected.ts";

export function RecoveryCard(): ReactNode {
  const offer = useSelected(projectFileStore, (state) => state.recoveryOffer);
  if (!offer) return null;
  // Read without subscribing: only the offer decides whether the card has to render again.
  const { dismissRecovery, requestRecovery } = projectFileStore.getState();
  return (
    <div className="kor-home-recovery" role="alert">
      <div>
        <h2>Recover unsaved work?</h2>
        <p>
          The app closed unexpectedly. An autosaved copy from {new Date(offer.when).toLocaleString("en-GB")} was found.
        </p>
      </div>
      <Button onClick={() => void dismissRecovery()}>Discard</Button>
      <Button variant="primary" onClick={() => void requestRecovery()}>
        Recover
      </Button>
    </div>
  );
}
