/*
 * Runs writeMeshes on each job it receives and answers under the same job id, with the written
 * bytes or with a failure message.
 */
import { jobFailedMessage } from "#store/worker-jobs/job-messages.ts";
import { takeJobs } from "#store/worker-jobs/life-line.ts";

import type { WriterReply, WriterRequest } from "./client.ts";
import { writeMeshes } from "./write-meshes.ts";

const postReply = (reply: WriterReply, transfer: Transferable[] = []): void => self.postMessage(reply, { transfer });

takeJobs(({ data }: MessageEvent<WriterRequest>) => {
  const { jobId } = data;
  try {
    const written = writeMeshes(data);
    // Transferring moves the buffer instead of copying it, so the bytes can't be read here
    // afterwards.
    postReply({ type: "written", jobId, ...written }, [written.bytes.buffer]);
  } catch (error) {
    postReply(jobFailedMessage(jobId, error));
  }
});
