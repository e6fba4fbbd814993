import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import { readReliefRecord } from "../file/relief-records.ts";
import { combineMeshes } from "../jobs/combine-meshes.ts";
import { compareRelief } from "../jobs/compare-relief.ts";
import { createRelief } from "../jobs/create-relief.ts";
import { editRelief } from "../jobs/edit-relief.ts";
import { evaluateRelief } from "../solid/evaluate-relief.ts";
import { ManifoldUnavailableError } from "../solid/mesh-engine.ts";

import type { ReliefJob, ReliefResult } from "./messages.ts";

/** Changes nothing that the job holds. */
export const runJob = (job: ReliefJob): Promise<ReliefResult> =>
  resultOf(job).catch((error: unknown) => {
    throw error instanceof ManifoldUnavailableError ? new ApiError("unsupported", error.message) : error;
  });

async function resultOf(job: ReliefJob): Promise<ReliefResult> {
  switch (job.type) {
    case "create":
      return { type: job.type, ...(await createRelief(job.draft)) };
    case "edit":
      return { type: job.type, ...(await editRelief(job.relief, job.edit)) };
    case "rebuild":
      return { type: job.type, ...(await evaluateRelief(readReliefRecord(job.record))) };
    case "compare":
      return { type: job.type, deviation: compareRelief(job) };
    case "boolean":
      return { type: job.type, ...(await combineMeshes(job)) };
  }
}
