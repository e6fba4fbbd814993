import type { ReactNode } from "react";

import type { KernelActivity } from "#kernel/client/kernel-client.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { Toast } from "../../kit/toast.tsx";
import { WorkIsland } from "../../kit/work-island.tsx";

import { describeKernelActivity } from "./describe-kernel-activity.ts";

/** Work of the kernel that takes long, and what the kernel has to say by itself. */
export function KernelActivityIsland(): ReactNode {
  const activity = useSelected(documentStore, (state) => state.kernelActivity);
  const query = useSelected(documentStore, (state) => state.kernelQuery);
  const notice = useSelected(documentStore, (state) => state.kernelNotice);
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

const ActivityIsland = ({ activity }: { readonly activity: KernelActivity }): ReactNode => (
  <WorkIsland
    {...describeKernelActivity(activity)}
    barLabel="Kernel computation"
    cancelTip="Stop and restore the last computed state"
    onCancel={() => documentStore.getState().cancelKernelWork()}
  />
);
