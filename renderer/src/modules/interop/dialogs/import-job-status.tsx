import type { ReactNode } from "react";

import { WorkIsland } from "#interface/kit/work-island.tsx";
import { useSelected } from "#store/use-selected.ts";

import { cancelJob } from "../imports/import-job.ts";
import { interopStore } from "../interop-store.ts";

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
        onCancel={cancelJob}
      />
    )
  );
}
