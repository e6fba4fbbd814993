import { expect, it } from "vitest";

import { geometryReport } from "./report.ts";
import recorded from "./report.txt?raw";

// What one thread names, another looks up: a region's key can hang on the last bit of a curve.
it("computes the recorded geometry in the window and in a worker, to the last bit", async () => {
  const worker = new Worker(new URL("./report.worker.ts", import.meta.url), { type: "module" });
  const fromWorker = await new Promise((resolve, reject) => {
    worker.addEventListener("message", ({ data }) => resolve(data));
    worker.addEventListener("error", ({ message }) => reject(new Error(message)));
  });
  worker.terminate();
  expect(geometryReport()).toBe(recorded);
  expect(fromWorker).toBe(recorded);
});
