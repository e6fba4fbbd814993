/*
 * Runs the dispatcher over sessions with plain test steps and compares the answers that arrive.
 * Requests go out together through ask, whose post takes the place of the window: it clones each
 * response and transfers the buffers handed over, so an answer holds what a receiver would get.
 * Progress and step limit messages are left out, and the answers are sorted by job. The buffers
 * are collected as well, because their number shows what was given away and what was copied.
 */
import { expect, it } from "vitest";

import type { KernelRequest, KernelResponse } from "#kernel/protocol/messages.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { boxStep, editStep } from "#test/support/kernel/plain-steps.ts";

import { createKernelDispatcher } from "./dispatcher.ts";
import type { KernelSession } from "./kernel-session.ts";

/** Sends requests at once, as the window does, and gives their last answers by job. */
async function ask(session: Promise<KernelSession>, ...requests: readonly KernelRequest[]) {
  const answers: KernelResponse[] = [];
  const buffers: ArrayBufferLike[] = [];
  const dispatch = createKernelDispatcher(
    session,
    (response, handedOver = []) => {
      buffers.push(...handedOver);
      // Only an ArrayBuffer can be transferred; a shared one in the list would make
      // structuredClone throw.
      const received = structuredClone(response, {
        transfer: handedOver.filter((each) => each instanceof ArrayBuffer),
      });
      if (received.type !== "progress" && received.type !== "stepLimit") answers.push(received);
    },
    new Map([["bodies", (_session, params) => ({ asked: params })]]),
  );
  // No request waits for the answer to another, so the order of work is left to the session's
  // queue.
  await Promise.all(requests.map(dispatch));
  return { answers: answers.toSorted((a, b) => jobOf(a) - jobOf(b)), buffers };
}

/**
 * Some responses, such as a step limit, belong to no job and count as 0.
 */
const jobOf = (answer: KernelResponse): number => ("jobId" in answer ? answer.jobId : 0);

const features = [boxStep("a")];
const pair = { a: "body:a", b: "body:a" };
const point = { kind: "point", point: [0, 0, 0] } as const;

it("answers every kind of request in its own way", async () => {
  // The array shows 3 bytes from offset 10 of a buffer of 100, like a writer that returns a window
  // on a larger memory. The answer must hold those three alone.
  const { answers, buffers } = await ask(
    openKernelSession({ operations: { writeStep: () => new Uint8Array(new ArrayBuffer(100), 10, 3).fill(7) } }),
    { type: "evaluate", jobId: 1, features },
    { type: "exportStep", jobId: 2, features },
    { type: "exportIges", jobId: 3, features },
    { type: "exportMesh", jobId: 4, features, tolerance: 0.1, angularTolerance: 0.5 },
    { type: "measureDistance", jobId: 5, features, a: point, b: point },
    { type: "measureClearance", jobId: 6, features, request: { pairs: [pair] } },
    { type: "brepIndex", jobId: 7, features, bodyIds: ["body:a"] },
    { type: "compareBodies", jobId: 8, features, request: { pairs: [pair] } },
  );
  const heapBytes = expect.any(Number);
  expect(answers).toMatchObject([
    { type: "result", jobId: 1, result: { bodies: [{ id: "body:a" }] } },
    { type: "exportResult", jobId: 2, heapBytes },
    { type: "exportFailed", jobId: 3, message: "IGES export is not supported by this kernel", heapBytes },
    { type: "meshResult", jobId: 4, bodies: [{ name: "Box a" }], heapBytes },
    { type: "measureFailed", jobId: 5, message: "Distance queries are not available", heapBytes },
    { type: "measureFailed", jobId: 6, message: "Clearance queries are not available", heapBytes },
    { type: "queryFailed", jobId: 7, message: "B-rep queries are not available", heapBytes },
    { type: "queryFailed", jobId: 8, message: "Body comparison is not available", heapBytes },
  ]);
  expect(answers[1]).toHaveProperty("bytes", new Uint8Array([7, 7, 7]).buffer);
  // One buffer of the STEP file and four of the exported mesh. Those of the evaluated body are
  // missing, since the session goes on using them.
  expect(buffers).toHaveLength(5);
});

it("looks up named queries, and ignores requests that it does not know", async () => {
  // Both "constructor" here and "toString" below are names that plain objects inherit, so a lookup
  // that is not limited to own entries would find something for them.
  const unknown = JSON.parse('{"type":"constructor","jobId":3}');
  const { answers } = await ask(
    openKernelSession(),
    { type: "query", jobId: 1, query: "bodies", params: 5 },
    { type: "query", jobId: 2, query: "toString", params: null },
    unknown,
  );
  expect(answers).toMatchObject([
    { type: "queryResult", jobId: 1, value: { asked: 5 } },
    { type: "queryFailed", jobId: 2, message: 'Unknown kernel query "toString"' },
  ]);
});

it("sends the meshes that the window holds only once", async () => {
  const { answers } = await ask(
    openKernelSession(),
    { type: "evaluate", jobId: 1, features },
    { type: "evaluate", jobId: 2, features },
  );
  // A box has 12 triangles, thus 36 indices. The second answer only refers to the mesh that the
  // first one brought, and its index list is empty.
  expect(answers).toMatchObject([
    { result: { bodies: [{ mesh: { indices: { length: 36 } } }] } },
    { result: { bodies: [{ meshRef: true, mesh: { indices: { length: 0 } } }] } },
  ]);
});

it("gives the mesh of a preview away, and can still show what it is made of", async () => {
  // Box a is known from job 1, while b is new in each preview, as its mesh is handed over and not
  // kept.
  const preview = { type: "evaluate", features: [...features, boxStep("b")], quality: "preview" } as const;
  const { answers, buffers } = await ask(
    openKernelSession(),
    { type: "evaluate", jobId: 1, features },
    { ...preview, jobId: 2 },
    { ...preview, jobId: 3 },
    { type: "evaluate", jobId: 4, features: preview.features },
  );
  // Six faces with 4 corners of 3 coordinates make 72 positions. Job 4 must show them in full
  // again, although two previews of the same box came before it.
  const whole = { mesh: { positions: { length: 72 }, indices: { length: 36 } }, edges: { length: 12 } };
  expect(answers).toMatchObject([
    { result: { bodies: [whole] } },
    { result: { bodies: [{ meshRef: true }, whole] } },
    { result: { bodies: [{ meshRef: true }, whole] } },
    { result: { bodies: [{ meshRef: true }, whole] } },
  ]);
  // Four lists and the polylines, of each preview.
  expect(buffers).toHaveLength(10);
});

it("marks the failure that breaks the library, and all after it, as fatal", async () => {
  const message = "CAD kernel failure: unreachable";
  const { answers } = await ask(
    openKernelSession(),
    { type: "evaluate", jobId: 1, features: [...features, editStep("x", "a", "trap")] },
    { type: "exportStep", jobId: 2, features },
  );
  // The second request contains no bad step, yet it must name the same one, because the chain
  // throws the first failure again.
  const step = { hash: expect.any(String), message: expect.stringContaining("(unreachable)") };
  expect(answers).toEqual([
    { type: "fatal", jobId: 1, message, step },
    { type: "fatal", jobId: 2, message, step },
  ]);
});

it("fails every request when the kernel could not be started", async () => {
  const message = "CAD kernel failed to load: HTTP 404 for kernel.wasm";
  const { answers } = await ask(
    Promise.reject(new Error(message)),
    { type: "evaluate", jobId: 1, features },
    { type: "exportStep", jobId: 2, features },
  );
  // An evaluation and an export each fail with their own type. No heapBytes are given, as there is
  // no session to ask for them.
  expect(answers).toEqual([
    { type: "failed", jobId: 1, message },
    { type: "exportFailed", jobId: 2, message },
  ]);
});
