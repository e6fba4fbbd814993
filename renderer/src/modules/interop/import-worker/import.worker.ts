/*
 * Runs each job it is given through `doImportWork` and posts progress, then a result or a failure,
 * under the job's `jobId`.
 */
import { jobFailedMessage, progressSender } from "#store/worker-jobs/job-messages.ts";
import { takeJobs } from "#store/worker-jobs/life-line.ts";

import { doImportWork } from "./do-import-work.ts";
import type { ImportResult, ImportWorkerReply, ImportWorkerRequest } from "./messages.ts";

const postReply = (reply: ImportWorkerReply, transfer: Transferable[] = []): void =>
  self.postMessage(reply, { transfer });

function buffersOf(done: ImportResult): Transferable[] {
  // These hold plain objects and are cloned; the arrays of the others are moved. No buffer may be
  // listed twice, or `postMessage` throws.
  if (done.type === "dxf" || done.type === "sketch") return [];
  if (done.type === "solid") return [done.mesh.positions.buffer, done.mesh.indices.buffer];
  return done.result.objects.flatMap(({ mesh }) => [mesh.positions.buffer, mesh.normals.buffer, mesh.indices.buffer]);
}

takeJobs(({ data }: MessageEvent<ImportWorkerRequest>) => {
  const { jobId } = data;
  // The `catch` stands after the `then`, so a result that can't be posted is answered as a failure
  // too.
  doImportWork(data, progressSender(jobId, postReply))
    .then((result) => postReply({ ...result, jobId }, buffersOf(result)))
    .catch((error: unknown) => postReply(jobFailedMessage(jobId, error)));
});
