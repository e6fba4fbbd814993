import type { MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import { isImportFeature } from "#foundation/model/provenance/body-credits.ts";
import type { JobFailedMessage } from "#store/worker-jobs/job-messages.ts";
import { WorkerJobRunner, type JobEvent, type JobWorker } from "#store/worker-jobs/worker-job-runner.ts";

import { writeMeshes, type WriteWork, type WrittenMeshes } from "./write-meshes.ts";

export type WriterRequest = WriteWork & { readonly type: "write"; readonly jobId: number };
export type WriterReply = JobFailedMessage | (WrittenMeshes & { readonly type: "written"; readonly jobId: number });

/** Fewer are written before a worker has started. */
const WORTH_A_WORKER = 50_000;

let createWorker: (() => JobWorker) | undefined;

/** Until then all files are written on this thread. */
export function writeInWorkers(): void {
  createWorker = () => new Worker(new URL("./mesh-writer.worker.ts", import.meta.url), { type: "module" });
}

const decode = (reply: WriterReply): JobEvent<WrittenMeshes> =>
  reply.type === "written" ? { kind: "done", value: reply } : { kind: "failed", error: new Error(reply.message) };

/** Each file has a worker of its own, which ends with it: it may have taken much memory. */
export async function writeMeshFile(work: WriteWork): Promise<WrittenMeshes> {
  const triangles = work.request.bodies.reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0);
  if (!createWorker || triangles < WORTH_A_WORKER) return writeMeshes(work);
  const runner = new WorkerJobRunner<WriterReply, WrittenMeshes>({
    createWorker,
    decode,
    cancelled: () => new Error("Export cancelled"),
    crashMessage: "The file could not be written: there may be too little memory.",
  });
  const sent = { ...work, request: withoutBallast(work.request) };
  try {
    return await runner.start(
      (jobId) => ({ type: "write", jobId, ...sent }),
      () => writeMeshes(work),
    ).promise;
  } finally {
    runner.dispose();
  }
}

/** Of steps and meshes the writers want to know only where bodies came from and how they look. */
const withoutBallast = (request: MeshExportRequest): MeshExportRequest => ({
  ...request,
  bodies: request.bodies.map(({ id, name, color, createdBy, mesh, faces, faceStyles }) => ({
    id,
    name,
    color,
    createdBy,
    mesh,
    faces,
    ...(faceStyles && { faceStyles }),
  })),
  features: request.features
    .filter((step) => step.kind === "setAppearance" || isImportFeature(step))
    .map((step) => (isImportFeature(step) ? Object.assign({}, step, { data: "" }) : step)),
  referenceMeshes: request.referenceMeshes.map((mesh) => ({
    ...mesh,
    positions: new Float32Array(),
    normals: new Float32Array(),
    indices: new Uint32Array(),
  })),
});
