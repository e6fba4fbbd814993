/*
 * Creates the client of a kernel that runs in a Node worker thread, and writes each status it
 * reports to the console.
 */
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { WorkerKernelAdapter } from "#kernel/client/worker-kernel-adapter.ts";

import { NodeWorker } from "./node-worker.ts";
import type { HeadlessOptions } from "./options.ts";

/** Loads the kernel in a thread of its own. */
export function startKernel({ logLevel, kernelTimeoutMs }: HeadlessOptions): KernelClient {
  // Without a timeout the option is left out altogether; a timeout of 0 is still passed on.
  const kernel = new WorkerKernelAdapter(
    () => new NodeWorker(new URL("kernel-thread.cjs", import.meta.url), logLevel),
    kernelTimeoutMs === undefined ? {} : { jobTimeoutMs: kernelTimeoutMs },
  );
  kernel.onStatus(({ status, message, notice }) => {
    // A notice comes on top of the message, so one status can write two lines.
    if (notice !== undefined) console.warn(notice);
    if (status === "error") console.error(message);
    else console.info(message);
  });
  return kernel;
}
