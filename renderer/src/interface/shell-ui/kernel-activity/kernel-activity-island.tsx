import type { ReactNode } from "react";

import type { KernelActivity } from "#kernel/client/kernel-client.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { Button } from "../../kit/button.tsx";
import { ProgressBar } from "../../kit/progress-bar.tsx";
import { Toast } from "../../kit/toast.tsx";
import { Tooltip } from "../../kit/tooltip.tsx";

import { describeKernelActivity } from "./describe-kernel-activity.ts";

import "./kernel-activity-island.css";

/** Work of the kernel that takes long, and what the kernel has to say by itself. */
export function KernelActivityIsland(): ReactNode {
  const activity = useSelected(documentStore, (state) => state.kernelActivity);
  const notice = useSelected(documentStore, (state) => state.kernelNotice);
  return (
    <>
      {activity && <ActivityIsland activity={activity} />}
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

function ActivityIsland({ activity }: { readonly activity: KernelActivity }): ReactNode {
  const { title, detail, fraction } = describeKernelActivity(activity);
  return (
    <div className="ov-surface kor-kernel-island">
      <output className="ov-truncate">
        {title} <span>{detail}</span>
      </output>
      <Tooltip content="Stop and restore the last computed state" side="top" contents>
        <Button size="small" onClick={() => documentStore.getState().cancelKernelWork()}>
          Cancel
        </Button>
      </Tooltip>
      <ProgressBar bare ariaLabel="Kernel computation" value={fraction ?? 0} indeterminate={fraction === null} />
    </div>
  );
}
