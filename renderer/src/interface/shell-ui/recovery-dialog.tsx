import type { ReactNode } from "react";

import { useSelected } from "#store/use-selected.ts";

import { projectFileStore } from "./project-file/project-file-store.ts";
import { QuestionDialog } from "./question-dialog.tsx";

/** Offers unsaved work of an earlier run that did not end as it should. */
export function RecoveryDialog(): ReactNode {
  const offer = useSelected(projectFileStore, (state) => state.recoveryOffer);
  if (!offer) return null;
  const { dismissRecovery, postponeRecovery, restoreRecovery } = projectFileStore.getState();
  const when = new Date(offer.when).toLocaleString();
  return (
    <QuestionDialog
      title="Recover unsaved changes?"
      text={`An autosaved copy from ${when} was found. Recover it, or discard it and keep the current document?`}
      answers={[
        { label: "Discard", choose: () => void dismissRecovery() },
        { label: "Recover", choose: () => void restoreRecovery() },
      ]}
      onDismiss={postponeRecovery}
    />
  );
}
