import { registerKernelModules } from "#kernel/features/kernel-modules.ts";
import { loadMeshLibrary, type MeshLibrary } from "#kernel/library/mesh-library.ts";
import { KernelSession, type KernelSessionOptions } from "#kernel/session/kernel-session.ts";

import { sharedFullLibrary } from "./full-library-thread.ts";
import { loadKernelLibrary } from "./kernel-library.ts";

let meshLibrary: Promise<MeshLibrary> | undefined;

/** A kernel like the one in the worker, in Node; the sessions of a worker thread share the loaded library. */
export async function openKernelSession(options?: KernelSessionOptions): Promise<KernelSession> {
  registerKernelModules();
  meshLibrary ??= loadMeshLibrary();
  return new KernelSession(await loadKernelLibrary(), await meshLibrary, {
    fullLibrary: sharedFullLibrary,
    ...options,
  });
}
