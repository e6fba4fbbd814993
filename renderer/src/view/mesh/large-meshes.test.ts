/*
 * Checks how `LargeMeshes` shares work between a worker and the calling thread. The played worker
 * keeps its requests until the test calls `answer`, so the state between request and reply can be
 * looked at. Events are dispatched synchronously: once `answer` returns, the results are adopted,
 * `onReady` has run and the next request, if any, is posted.
 */
import { expect, it, vi } from "vitest";

import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { displayMeshOf, vertexFaceIndex } from "./display-mesh.ts";
import { LargeMeshes } from "./large-meshes.ts";
import type { MeshPrepRequest } from "./mesh-prep-messages.ts";
import { isMeshPrepared, meshSilhouettes, prepareMesh, silhouettesIfCheap } from "./mesh-prep.ts";

/**
 * Enough triangles to need the worker alone, yet not so many that silhouettes are given up and the
 * mesh is prepared on the spot.
 */
const largeBody = (id: string): ResultBody =>
  cylinderBody(id, [0, 0, 0], { radius: 5, height: 10, sides: 100, rows: 101 });

/** A worker that answers when the test says so. */
class PlayedWorker extends EventTarget {
  readonly requests: MeshPrepRequest[] = [];
  readonly terminate = vi.fn<() => void>();

  postMessage(request: MeshPrepRequest): void {
    this.requests.push(request);
  }

  answer(request = this.requests.at(-1)): void {
    if (!request) throw new Error("Nothing was asked");
    const results = request.items.map(({ mesh, curved }) => prepareMesh(mesh, curved));
    this.dispatchEvent(new MessageEvent("message", { data: { id: request.id, results } }));
  }
}

it("has a worker prepare large meshes, one request at a time and only what is still wanted", () => {
  const worker = new PlayedWorker();
  const meshes = new LargeMeshes(() => worker);
  const [first, dropped, second] = [largeBody("first"), largeBody("dropped"), largeBody("second")];
  const onReady = vi.fn<() => void>();

  expect(meshes.prepare([cylinderBody("small")], onReady)).toBe(true);
  expect(meshes.prepare([first], onReady)).toBe(false);
  expect(meshes.prepare([first, dropped], onReady)).toBe(false);
  // Each call replaces the queue while the first request is pending, so `dropped` is forgotten
  // before it's ever sent.
  expect(meshes.prepare([first, second], onReady)).toBe(false);
  expect(worker.requests).toHaveLength(1);
  expect(silhouettesIfCheap(first)).toBeNull();

  worker.answer();
  expect(onReady).toHaveBeenCalledOnce();
  expect(silhouettesIfCheap(first)?.length).toBeGreaterThan(0);
  expect(displayMeshOf(first).faceIndex).toEqual(vertexFaceIndex(first.mesh));
  // `first` was queued again too, but it's prepared by the time the queue is sent, which leaves
  // `second`.
  expect(worker.requests.map(({ items }) => items.map(({ mesh }) => mesh))).toEqual([[first.mesh], [second.mesh]]);
  worker.answer();
  expect(meshes.prepare([first, second], onReady)).toBe(true);
  expect(isMeshPrepared(dropped.mesh)).toBe(false);
  expect(meshSilhouettes(dropped)).toHaveLength(meshSilhouettes(first).length);
});

it("has the worker prepare many small meshes, and a few at once", () => {
  const worker = new PlayedWorker();
  const meshes = new LargeMeshes(() => worker);
  const onReady = vi.fn<() => void>();
  const size = { radius: 5, height: 10, sides: 100, rows: 40 };
  // Together the three exceed `MESH_PREP_MIN_TRIANGLES`; one alone doesn't.
  const bodies = ["a", "b", "c"].map((id) => cylinderBody(id, [0, 0, 0], size));
  expect(meshes.prepare(bodies, onReady)).toBe(false);
  expect(bodies.map(silhouettesIfCheap)).toEqual([null, null, null]);
  // The user has hidden the others meanwhile: nobody has to wait for the rest.
  const rest = bodies.slice(0, 1);
  // True although the worker hasn't answered: what is still missing is now little enough not to be
  // waited for.
  expect(meshes.prepare(rest, onReady)).toBe(true);
  expect(rest.map(silhouettesIfCheap)).not.toContain(null);
});

it("prepares the meshes itself once the worker has failed", () => {
  const worker = new PlayedWorker();
  const meshes = new LargeMeshes(() => worker);
  const body = largeBody("a");
  const onReady = vi.fn<() => void>();
  expect(meshes.prepare([body], onReady)).toBe(false);
  worker.dispatchEvent(new Event("error"));
  // Losing the worker also calls `onReady`, so that the caller asks again; that second call
  // prepares the mesh itself and returns true.
  expect(onReady).toHaveBeenCalledOnce();
  expect(worker.terminate).toHaveBeenCalledOnce();
  expect(meshes.prepare([body], onReady)).toBe(true);
  expect(isMeshPrepared(body.mesh)).toBe(true);

  // A worker that can't be created ends the same way, but already within the first call, so there
  // is nothing to wait for.
  const without = new LargeMeshes(() => {
    throw new Error("No workers here");
  });
  const other = largeBody("b");
  expect(without.prepare([other], onReady)).toBe(true);
  expect(isMeshPrepared(other.mesh)).toBe(true);
});
