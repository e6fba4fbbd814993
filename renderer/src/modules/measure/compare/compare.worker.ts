/*
 * Runs comparisons inside a worker. Progress, result and failure go back as messages that carry
 * the job id of their request. The computation is synchronous, so the worker handles no other
 * message until it has ended.
 */
import { jobFailedMessage, progressSender } from "#store/worker-jobs/job-messages.ts";
import { takeJobs } from "#store/worker-jobs/life-line.ts";

import { compareMeshDeviation } from "./engine/compare-mesh-deviation.ts";
import type { CompareResult } from "./engine/compare-types.ts";
import type { CompareReply, CompareRequest } from "./messages.ts";

const postReply = (reply: CompareReply, transfer: Transferable[] = []): void => self.postMessage(reply, { transfer });

/**
 * These buffers are moved to the receiver, not copied, and are unusable here afterwards. Arrays
 * that weren't computed are skipped.
 */
const buffersOf = ({ bodyVertexDeviation, meshVertexDeviation, bodyHeatMesh, meshHeatMesh }: CompareResult) =>
  [
    bodyVertexDeviation,
    meshVertexDeviation,
    ...[bodyHeatMesh, meshHeatMesh].flatMap((mesh) => [mesh?.positions, mesh?.indices]),
  ].flatMap((array) => array?.buffer ?? []);

takeJobs(({ data: { jobId, body, mesh, options } }: MessageEvent<CompareRequest>) => {
  try {
    const result = compareMeshDeviation(body, mesh, { ...options, onProgress: progressSender(jobId, postReply) });
    postReply({ type: "result", jobId, result }, buffersOf(result));
  } catch (error) {
    postReply(jobFailedMessage(jobId, error));
  }
});
