import { expect, test } from "vitest";

import type { FeatureRecord } from "#foundation/document/project-document.ts";
import { addRectangle } from "#foundation/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/sketch/sketch.ts";
import { FeatureSender } from "#kernel/protocol/feature-transport.ts";
import type { KernelRequest, KernelResponse } from "#kernel/protocol/messages.ts";

const sketch: FeatureRecord = {
  id: "feature-sketch-1",
  name: "Sketch 1",
  kind: "sketch",
  suppressed: false,
  plane: { kind: "plane", plane: "XY", offset: 0 },
  ...addRectangle(EMPTY_SKETCH, [0, 0], [10, 20], {}).sketch,
};

/** Starts the real worker and collects what it says until a job is answered. */
function startWorker() {
  const worker = new Worker(new URL("kernel.worker.ts", import.meta.url), { type: "module" });
  const sender = new FeatureSender();
  const messages: KernelResponse[] = [];
  const ask = (request: KernelRequest) =>
    new Promise<KernelResponse>((resolve, reject) => {
      worker.addEventListener("error", reject);
      worker.addEventListener("message", ({ data }: MessageEvent<KernelResponse>) => {
        messages.push(data);
        if (data.type !== "status" && data.type !== "progress" && data.jobId === request.jobId) resolve(data);
      });
      worker.postMessage(sender.encode(request));
    });
  return { worker, messages, ask };
}

test("the worker loads the kernel and evaluates a history", { timeout: 60_000 }, async () => {
  const { worker, messages, ask } = startWorker();
  const first = await ask({ type: "evaluate", jobId: 1, features: [sketch] });
  const again = await ask({ type: "evaluate", jobId: 2, features: [sketch] });
  worker.terminate();

  const statuses = messages.flatMap((message) => (message.type === "status" ? [message.status] : []));
  expect(statuses[0]).toMatchObject({ status: "loading", message: "Loading CAD kernel…", progress: 0 });
  expect(statuses.at(-2)).toMatchObject({ status: "loading", message: "Starting CAD kernel…", progress: 0.85 });
  expect(statuses.at(-1)).toMatchObject({ status: "ready", progress: 1, capabilities: { stepRead: true } });
  expect(first).toMatchObject({ type: "result", result: { errors: {}, sketches: [{ profiles: [{ area: 200 }] }] } });
  expect(again).toMatchObject({ type: "result", result: { stats: { reusedFeatures: 1, evaluatedFeatures: 0 } } });
});
