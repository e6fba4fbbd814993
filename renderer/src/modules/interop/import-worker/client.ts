/*
 * Sends import work to a job runner and hands back a typed promise for each kind of result. A
 * request is wrapped as an `ImportWork`, passes through `#run`, and its reply is checked by `type`
 * before it is unwrapped. The user's and the agents' clients live in one module variable, which
 * `readInWorkers` replaces as a whole, so it belongs before the first request.
 */
import type { ImportedDrawing } from "#foundation/formats/drawings/drawing-entity.ts";
import type { DrawingStep } from "#foundation/formats/drawings/to-sketch.ts";
import type { ImportedMeshFile, ReadProgress } from "#foundation/formats/mesh-files/imported-mesh-file.ts";
import { WorkerJobRunner, type JobEvent, type JobWorker } from "#store/worker-jobs/worker-job-runner.ts";

import type { MeshSolidPreparation, MeshSolidRequest } from "../mesh-to-solid/preparation/mesh-solid-preparation.ts";

import type { CheckedSketch, ImportResult, ImportWork, ImportWorkerReply } from "./messages.ts";

export class ImportCancelledError extends Error {
  /**
   * The name alone is not enough to know a cancel by: `confirmDxf` asks with `instanceof`, and
   * errors rebuilt in `decode` are plain ones.
   */
  override readonly name = "ImportCancelledError";

  constructor() {
    super("Import cancelled");
  }
}

const FAILED = "The import worker failed";

const cancelled = (): Error => new ImportCancelledError();

function decode(reply: ImportWorkerReply): JobEvent<ImportResult> {
  if (reply.type === "progress") return { kind: "progress", fraction: reply.fraction };
  // Whatever is neither progress nor failure counts as a result, and keeps its `jobId`.
  if (reply.type !== "failed") return { kind: "done", value: reply };
  return { kind: "failed", error: Object.assign(new Error(reply.message), { name: reply.name ?? "Error" }) };
}

/**
 * Each request cancels the one before, which then fails with an `ImportCancelledError`. The array of a request goes to the
 * worker, and is empty here afterwards.
 */
class ImportWorkerClient {
  readonly #runner: WorkerJobRunner<ImportWorkerReply, ImportResult>;

  constructor(createWorker?: () => JobWorker) {
    this.#runner = new WorkerJobRunner({ createWorker, decode, cancelled, crashMessage: FAILED });
  }

  async parseMesh(bytes: Uint8Array, fileName: string, onProgress?: ReadProgress): Promise<ImportedMeshFile> {
    const done = await this.#run({ type: "mesh", bytes, fileName }, onProgress);
    if (done.type !== "mesh") throw new Error(FAILED);
    return done.result;
  }

  async parseDrawing(bytes: Uint8Array, format: "dxf" | "dwg"): Promise<ImportedDrawing> {
    const done = await this.#run({ type: format, bytes });
    // A DWG is answered as "dxf" too, so this must not compare with `format`.
    if (done.type !== "dxf") throw new Error(FAILED);
    return done.drawing;
  }

  async drawSketch(step: DrawingStep): Promise<CheckedSketch> {
    const done = await this.#run({ type: "sketch", step });
    if (done.type !== "sketch") throw new Error(FAILED);
    return done;
  }

  async prepareSolid(positions: Float32Array, request: MeshSolidRequest): Promise<MeshSolidPreparation> {
    const done = await this.#run({ type: "solid", positions, request });
    if (done.type !== "solid") throw new Error(FAILED);
    return done;
  }

  cancel(): void {
    this.#runner.cancel();
  }

  #run(work: ImportWork, onProgress?: ReadProgress): Promise<ImportResult> {
    // A buffer moves whole, so a view into a larger one would take the rest along. A solid of 12
    // triangles hands over 12 × 9 × 4 = 432 bytes; a sketch step has no buffer to give.
    const buffers = work.type === "sketch" ? [] : [(work.type === "solid" ? work.positions : work.bytes).buffer];
    const runInThread = async (): Promise<ImportResult> =>
      (await import("./do-import-work.ts")).doImportWork(work, onProgress);
    // `onProgress` goes in on both ways: work on this thread calls it directly, while a worker's
    // progress comes back as messages through `decode`.
    return this.#runner.start((jobId) => ({ ...work, jobId }), runInThread, onProgress, buffers).promise;
  }
}

/** Agents have one of their own, so that they and the user don't cancel each other's work. */
const makeClients = (createWorker?: () => JobWorker) => ({
  user: new ImportWorkerClient(createWorker),
  agent: new ImportWorkerClient(createWorker),
});

let clients = makeClients();

/**
 * Looks the client up at each call. One that is kept across `readInWorkers` would go on with its
 * old runner, and a cancel on the new one would not reach it.
 */
export const importWorkerClient = (forWhom: keyof typeof clients = "user"): ImportWorkerClient => clients[forWhom];

/** Until then all reading is done on this thread. */
export function readInWorkers(): void {
  clients = makeClients(() => new Worker(new URL("./import.worker.ts", import.meta.url), { type: "module" }));
}
