import type { ReactNode } from "react";

import type { KernelActivity } from "#kernel/client/kernel-client.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { describeKernelActivity } from "./describe-kernel-activity.ts";

import "./kernel-activity-island.css";

/** Work of the kernel that takes long, and what the kernel has to say by itself. */
export function KernelActivityIsland(): ReactNode {
  const activity = useSelected(documentStore, (state) => state.kernelActivity);
  const notice = useSelected(documentStore, (state) => state.kernelNotice);
  if (!activity && notice === null) return null;
  return (
    <div className="kor-kernel-islands">
      {activity && <ActivityIsland activity={activity} />}
      {notice !== null && (
        <div role="alert" className="kor-kernel-island">
          {notice}
          <button
            type="button"
            title="Dismiss"
            aria-label="Dismiss notice"
            onClick={() => documentStore.getState().dismissKernelNotice()}
          >
            ×
          </button>
        </div>
      )}
    </div>
  );
}

function ActivityIsland({ activity }: { readonly activity: KernelActivity }): ReactNode {
  const { title, detail, fraction } = describeKernelActivity(activity);
  return (
    <div className="kor-kernel-island">
      <output>
        {title} <span>{detail}</span>
      </output>
      <button
        type="button"
        title="Stop and restore the last computed state"
        onClick={() => documentStore.getState().cancelKernelWork()}
      >
        Cancel
      </button>
      <progress
        aria-label="Kernel computation"
        max={100}
        value={fraction === null ? undefined : Math.round(100 * fraction)}
      />
    </div>
  );
}
