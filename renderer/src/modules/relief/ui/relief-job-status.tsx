/*
 * Draws the job held in `shownJobStore` as a work island, whose bar is labelled with the job's
 * detail, or nothing without a job.
 */
import type { ReactNode } from "react";

import { WorkIsland } from "#interface/kit/panels/work-island.tsx";
import { useSelected } from "#store/use-selected.ts";

import { shownJobStore } from "../worker/shown-job.ts";

export function ReliefJobStatus(): ReactNode {
  const job = useSelected(shownJobStore, (state) => state.job);
  if (!job) return null;
  const { cancel, ...shown } = job;
  return <WorkIsland {...shown} barLabel={job.detail} onCancel={cancel} />;
}
