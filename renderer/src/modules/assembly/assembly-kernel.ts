import type { KernelClient } from "#kernel/client/kernel-client.ts";

let kernel: KernelClient | null = null;

export function setAssemblyKernel(client: KernelClient): void {
  kernel = client;
}

/** Null until the module is started. */
export const assemblyKernel = (): KernelClient | null => kernel;
