/*
 * Holds the kernel client for the interop module and answers what that kernel can do. Capabilities
 * read as null while there is no client or it has none to report, so callers have to treat null as
 * "cannot".
 */
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { IGES_UNAVAILABLE_REASON } from "#kernel/exchange/iges-support.ts";
import type { KernelCapabilities } from "#kernel/library/kernel-status.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Availability } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";

let kernel: KernelClient | null = null;

export function setInteropKernel(client: KernelClient | null): void {
  kernel = client;
}

/** Null until the module is started. */
export const interopKernel = (): KernelClient | null => kernel;

export const currentKernelCapabilities = (): KernelCapabilities | null => kernel?.status.capabilities ?? null;

/** What the kernel can do, once it has loaded or failed to. */
export async function waitForKernelCapabilities(): Promise<KernelCapabilities | null> {
  // A failed load is swallowed here, since the capabilities read afterwards give the answer.
  if (kernel?.status.status === "loading") await kernel.whenReady().catch(() => {});
  return currentKernelCapabilities();
}

export function igesAvailability(
  state: Pick<DocumentState, "kernelStatus">,
  direction: "read" | "write",
): Availability {
  const able = currentKernelCapabilities()?.[direction === "read" ? "igesRead" : "igesWrite"] === true;
  // A kernel that can't be used gives its own reason first; the one about IGES appears only when
  // nothing else stands in the way.
  return kernelUnavailable(state) ?? (able ? ENABLED : { enabled: false, reason: IGES_UNAVAILABLE_REASON });
}
