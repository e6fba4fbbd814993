/*
 * Shows up to three things at once from the document store: the kernel's current activity, a query
 * in progress and a notice. They are independent, so one can appear or go without the others.
 * Stopping goes back through the store for an activity, but through the query's own cancel for a
 * query, since the two end differently for the model.
 */
import type { ReactNode } from "react";

import { Toast } from "#interface/kit/layers/toast.tsx";
import { WorkIsland } from "#interface/kit/panels/work-island.tsx";
import type { KernelActivity } from "#kernel/client/kernel-client.ts";
import { TAKEN_BACK } from "#store/document/document-runtime.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { useSelected } from "#store/use-selected.ts";

import { describeKernelActivity } from "./describe-kernel-activity.ts";

/** Work of the kernel that takes long, and what the kernel has to say by itself. */
export function KernelActivityIsland(): ReactNode {
  const activity = useSelected(documentStore, (state) => state.kernelActivity);
  const query = useSelected(documentStore, (state) => state.kernelQuery);
  // The selector holds a notice back without removing it from the store, so the notice can still
  // appear later.
  const notice = useSelected(documentStore, shownNotice);
  return (
    <>
      {activity && <ActivityIsland activity={activity} />}
      {query && (
        <WorkIsland
          title="Busy with"
          detail={query.what}
          fraction={null}
          barLabel="Kernel computation"
          cancelTip="Stop it and leave the model as it is"
          onCancel={query.cancel}
        />
      )}
      {notice !== null && (
        <Toast
          role="alert"
          tone="warning"
          autoDismiss={false}
          dismissLabel="Dismiss notice"
          onDismiss={() => documentStore.getState().dismissKernelNotice()}
        >
          {notice}
        </Toast>
      )}
    </>
  );
}

/** What names undo or redo waits while a tool or a sketch has these. */
function shownNotice({ kernelNotice, activeTool }: DocumentState): string | null {
  // The notice is recognised by its text, so the texts in TAKEN_BACK must be the very strings that
  // are set as kernelNotice.
  const namesCommand = Object.values<string | null>(TAKEN_BACK).includes(kernelNotice);
  // The sketch session isn't part of the state passed in; it is asked anew whenever this selector
  // runs.
  return namesCommand && (activeTool || isSketchSessionOpen()) ? null : kernelNotice;
}

const ActivityIsland = ({ activity }: { readonly activity: KernelActivity }): ReactNode => (
  <WorkIsland
    {...describeKernelActivity(activity)}
    barLabel="Kernel computation"
    cancelTip="Stop and restore the last computed state"
    onCancel={() => documentStore.getState().cancelKernelWork()}
  />
);
