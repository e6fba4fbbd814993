import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import type { MeshPrepReply, MeshPrepRequest } from "./mesh-prep-messages.ts";
import {
  adoptPreparedMesh,
  awaitMeshes,
  isMeshPrepared,
  MESH_PREP_MIN_TRIANGLES,
  prepareMeshHere,
  triangleCountOf,
  type MeshBody,
} from "./mesh-prep.ts";
import { curvedFaceFlags, SILHOUETTE_MAX_TRIANGLES } from "./silhouette-candidates.ts";

/** The part of a worker that is used, so that tests can play it. */
export type MeshPrepWorker = Pick<Worker, "postMessage" | "addEventListener" | "terminate">;

/** Has a worker prepare large meshes, and many small ones, so that the user interface never waits for them. */
export class LargeMeshes {
  readonly #createWorker: () => MeshPrepWorker;
  /** Undefined until it's first needed; null when there is none, which stays so. */
  #worker: MeshPrepWorker | null | undefined;
  #pending: { readonly id: number; readonly meshes: readonly BodyMesh[] } | null = null;
  #queue: readonly MeshBody[] = [];
  #onReady: () => void = () => {};
  #nextId = 1;

  constructor(createWorker: () => MeshPrepWorker) {
    this.#createWorker = createWorker;
  }

  /** True when the next frame can have all it needs; otherwise `onReady` is called when there is news. */
  prepare(bodies: readonly MeshBody[], onReady: () => void): boolean {
    const missing = this.#missing(bodies);
    awaitMeshes(missing.map(({ mesh }) => mesh));
    if (missing.length === 0) return true;
    this.#onReady = onReady;
    this.#queue = missing;
    this.#sendQueue();
    return false;
  }

  /** What the worker has to do. */
  #missing(bodies: readonly MeshBody[]): readonly MeshBody[] {
    const missing = bodies.filter(({ mesh }) => !isMeshPrepared(mesh));
    const triangles = missing.reduce((sum, body) => sum + triangleCountOf(body), 0);
    if (triangles <= MESH_PREP_MIN_TRIANGLES) return [];
    const worker = this.#startedWorker();
    return missing.filter((body) => {
      // The largest have no silhouettes, and the rest takes less time than sending them.
      if (worker && triangleCountOf(body) <= SILHOUETTE_MAX_TRIANGLES) return true;
      prepareMeshHere(body);
      return false;
    });
  }

  #startedWorker(): MeshPrepWorker | null {
    if (this.#worker !== undefined) return this.#worker;
    try {
      const worker = this.#createWorker();
      worker.addEventListener("message", ({ data }: MessageEvent<MeshPrepReply>) => this.#receive(data));
      worker.addEventListener("error", () => this.#loseWorker());
      this.#worker = worker;
    } catch {
      this.#worker = null;
    }
    return this.#worker;
  }

  /** One request at a time: what becomes outdated meanwhile is never computed. */
  #sendQueue(): void {
    if (!this.#worker || this.#pending) return;
    const bodies = this.#queue.filter(({ mesh }) => !isMeshPrepared(mesh));
    this.#queue = [];
    if (bodies.length === 0) return;
    this.#pending = { id: this.#nextId, meshes: bodies.map(({ mesh }) => mesh) };
    this.#nextId += 1;
    const request: MeshPrepRequest = {
      id: this.#pending.id,
      items: bodies.map((body) => ({ mesh: body.mesh, curved: curvedFaceFlags(body) })),
    };
    this.#worker.postMessage(request);
  }

  #receive({ id, results }: MeshPrepReply): void {
    const pending = this.#pending;
    this.#pending = null;
    if (pending?.id === id) {
      for (const [index, mesh] of pending.meshes.entries()) {
        const prepared = results[index];
        if (prepared) adoptPreparedMesh(mesh, prepared);
      }
    }
    this.#onReady();
    this.#sendQueue();
  }

  #loseWorker(): void {
    this.#worker?.terminate();
    this.#worker = null;
    this.#pending = null;
    this.#onReady();
  }
}
