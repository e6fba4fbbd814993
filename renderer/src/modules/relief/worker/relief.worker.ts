/*
 * Runs relief jobs off the main thread: a request goes to `runJob`, progress is posted on the way,
 * and a done or failed reply with the same `jobId` ends it.
 */
import { apiErrorPayload } from "#interface/agent-api/errors/api-error.ts";
import { progressSender } from "#store/worker-jobs/job-messages.ts";
import { takeJobs } from "#store/worker-jobs/life-line.ts";

import type { ReliefReply, ReliefRequest, ReliefResult } from "./messages.ts";
import { runJob } from "./run-job.ts";

const postReply = (reply: ReliefReply, transfer: Transferable[] = []): void => self.postMessage(reply, { transfer });

/**
 * Listed buffers are moved instead of copied, so the worker can't read these arrays after posting.
 * A comparison holds just numbers.
 */
function buffersOf(result: ReliefResult): Transferable[] {
  if (result.type === "compare") return [];
  const { positions, normals, indices } = result.mesh;
  const heights = result.type === "boolean" ? [] : [result.relief.heights];
  return [positions, normals, indices, ...heights].map(({ buffer }) => buffer);
}

takeJobs(({ data: request }: MessageEvent<ReliefRequest>) => {
  const { jobId } = request;
  // Standing last, the catch also answers for a result that couldn't be posted.
  void runJob(request, progressSender(jobId, postReply))
    .then((result) => postReply({ type: "done", jobId, result }, buffersOf(result)))
    .catch((error: unknown) => postReply({ type: "failed", jobId, error: apiErrorPayload(error) }));
});
