/*
 * Shows the title, detail and progress of the import job held in interopStore and offers to cancel
 * it. Without a job nothing is drawn, and during the kernel stage the panel is told that it is
 * waiting.
 */
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { WorkIsland } from "#interface/kit/panels/work-island.tsx";
import { useSelected } from "#store/use-selected.ts";

import { cancelJob } from "../imports/import-job.ts";
import { interopStore } from "../interop-store.ts";

const CANCEL_LOOK = { variant: "quiet", icon: <X size={14} /> } as const;

export function ImportJobStatus(): ReactNode {
  const job = useSelected(interopStore, (state) => state.job);
  return (
    job && (
      <WorkIsland
        title={job.title}
        detail={job.detail}
        fraction={job.fraction}
        barLabel={job.detail}
        waiting={job.stage === "kernel"}
        cancelTip="Stop and leave the document as it was"
        cancelLook={CANCEL_LOOK}
        onCancel={cancelJob}
      />
    )
  );
}
