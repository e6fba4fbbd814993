/*
 * Picks the code that does a relief job by the job's `type` and puts that type on the result. The
 * worker calls `runJob`, and so does the client when it works on its own thread, so both get the
 * same results and errors.
 */
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import { readReliefRecord } from "../file/relief-records.ts";
import type { JobProgress } from "../job-progress.ts";
import { combineMeshes } from "../jobs/combine-meshes.ts";
import { compareRelief } from "../jobs/compare-relief.ts";
import { createRelief } from "../jobs/create-relief.ts";
import { editRelief } from "../jobs/edit-relief.ts";
import { evaluateRelief } from "../solid/evaluate-relief.ts";
import { ManifoldUnavailableError } from "../solid/mesh-engine.ts";

import type { ReliefJob, ReliefResult } from "./messages.ts";

const WHERE_IT_LOADS =
  "Relief bodies and mesh booleans run in the headless CLI (korvath-headless) for now; in the app they need the relief worker.";

/** Changes nothing that the job holds. */
export const runJob = (job: ReliefJob, progress: JobProgress = () => {}): Promise<ReliefResult> =>
  resultOf(job, progress).catch((error: unknown) => {
    // Just the missing engine is translated. Its code isn't "internal", so the client doesn't
    // dispose of its runner for it; other errors pass unchanged.
    if (!(error instanceof ManifoldUnavailableError)) throw error;
    throw new ApiError("unsupported", error.message, { hint: WHERE_IT_LOADS });
  });

/**
 * Being async, it turns a synchronous throw, say from `readReliefRecord` or `compareRelief`, into
 * a rejection that the catch in `runJob` sees.
 */
async function resultOf(job: ReliefJob, progress: JobProgress): Promise<ReliefResult> {
  switch (job.type) {
    case "create":
      return { type: job.type, ...(await createRelief(job.draft, progress)) };
    case "edit":
      return { type: job.type, ...(await editRelief(job.relief, job.edit, progress)) };
    case "rebuild":
      return { type: job.type, ...(await evaluateRelief(readReliefRecord(job.record), progress)) };
    case "compare":
      return { type: job.type, deviation: compareRelief(job) };
    case "boolean":
      return { type: job.type, ...(await combineMeshes(job, progress)) };
  }
}
