import { copyInPieces } from "#foundation/basics/bytes/copy-in-pieces.ts";
import type { ExportBody, MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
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
  const { meshes, buffers } = await copyMeshes(work.request.bodies);
  const sent = { ...work, request: withoutBallast(work.request, meshes) };
  try {
    return await runner.start(
      (jobId) => ({ type: "write", jobId, ...sent }),
      () => writeMeshes(work),
      undefined,
      buffers,
    ).promise;
  } finally {
    runner.dispose();
  }
}

/** To hand over: the browser would copy all of them at once. Bodies that share a mesh still do. */
async function copyMeshes(bodies: readonly ExportBody[]) {
  const meshes = new Map<BodyMesh, BodyMesh>();
  const buffers: ArrayBuffer[] = [];
  const copy = async (numbers: ArrayBufferView): Promise<ArrayBuffer> => {
    const buffer = await copyInPieces(numbers);
    buffers.push(buffer);
    return buffer;
  };
  for (const { mesh } of bodies) {
    if (meshes.has(mesh)) continue;
    /* oxlint-disable no-await-in-loop -- so that each piece has a task of its own */
    meshes.set(mesh, {
      positions: new Float32Array(await copy(mesh.positions)),
      normals: new Float32Array(await copy(mesh.normals)),
      indices: new Uint32Array(await copy(mesh.indices)),
      triangleFaces: new Uint32Array(await copy(mesh.triangleFaces)),
    });
    /* oxlint-enable no-await-in-loop */
  }
  return { meshes, buffers };
}

/** Of steps and meshes the writers want to know only where bodies came from and how they look. */
const withoutBallast = (request: MeshExportRequest, copies: ReadonlyMap<BodyMesh, BodyMesh>): MeshExportRequest => ({
  ...request,
  bodies: request.bodies.map(({ id, name, color, createdBy, mesh, faces, faceStyles }) => ({
    id,
    name,
    color,
    createdBy,
    mesh: copies.get(mesh) ?? mesh,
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
