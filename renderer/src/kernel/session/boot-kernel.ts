import { errorText } from "#foundation/basics/text/error-text.ts";
import type { KernelStatus } from "#kernel/library/kernel-status.ts";
import { loadLibrary } from "#kernel/library/load-library.ts";
import { loadMeshLibrary } from "#kernel/library/mesh-library.ts";

import { KernelSession, type KernelSessionOptions } from "./kernel-session.ts";

export interface KernelFiles {
  /** The address to download the CAD library from, or the file itself. */
  readonly libraryWasm: string | BufferSource;
  /** The address of the file. */
  readonly manifoldWasm: string;
}

/** Starts the kernel and tells the window how it goes. */
export async function bootKernel(
  { libraryWasm, manifoldWasm }: KernelFiles,
  report: (status: KernelStatus) => void,
  options?: KernelSessionOptions,
): Promise<KernelSession> {
  const start = performance.now();
  try {
    const [library, meshLibrary] = await Promise.all([loadLibrary(libraryWasm, report), loadMeshLibrary(manifoldWasm)]);
    const session = new KernelSession(library, meshLibrary, options);
    const loadMs = performance.now() - start;
    const capabilities = session.formatCapabilities();
    report({ status: "ready", message: "CAD kernel ready", progress: 1, loadMs, capabilities });
    return session;
  } catch (error) {
    const message = `CAD kernel failed to load: ${errorText(error)}`;
    report({ status: "error", message, progress: null, loadMs: null });
    throw new Error(message, { cause: error });
  }
}
