/*
 * Sends a cylinder mesh through a real worker and checks that the page then holds the same
 * silhouettes as a direct computation gives.
 */
import { expect, it, vi } from "vitest";

import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { LargeMeshes } from "#view/mesh/large-meshes.ts";
import { prepareMesh, silhouettesIfCheap } from "#view/mesh/mesh-prep.ts";
import { curvedFaceFlags } from "#view/mesh/silhouette-candidates.ts";

it("prepares a large mesh beside the page", async () => {
  const worker = new Worker(new URL("./meshPrep.worker.ts", import.meta.url), { type: "module" });
  const body = cylinderBody("a", [0, 0, 0], { radius: 5, height: 10, sides: 100, rows: 101 });
  const onReady = vi.fn<() => void>();
  // False means that the mesh isn't ready yet; onReady has to follow exactly once, within ten
  // seconds.
  expect(new LargeMeshes(() => worker).prepare([body], onReady)).toBe(false);
  await vi.waitFor(() => expect(onReady).toHaveBeenCalledOnce(), 10_000);
  // Without an answer the page would have to do it itself.
  expect(silhouettesIfCheap(body)).toEqual(prepareMesh(body.mesh, curvedFaceFlags(body)).silhouettes);
  worker.terminate();
});
