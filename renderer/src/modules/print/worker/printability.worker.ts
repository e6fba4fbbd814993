/*
 * Answers each job message inside the worker with progress and then a result or a failure, under
 * the job's own id.
 */
import { jobFailedMessage, progressSender } from "#store/worker-jobs/job-messages.ts";
import { takeJobs } from "#store/worker-jobs/life-line.ts";

import { doPrintWork } from "./do-print-work.ts";
import type { PrintReply, PrintRequest } from "./messages.ts";

const postReply = (reply: PrintReply): void => self.postMessage(reply, {});

takeJobs(({ data }: MessageEvent<PrintRequest>) => {
  const { jobId } = data;
  try {
    postReply({ ...doPrintWork(data, progressSender(jobId, postReply)), jobId });
  } catch (error) {
    // Errors go back as a reply, so the waiting job is told.
    postReply(jobFailedMessage(jobId, error));
  }
});
