import { registerKernelModules } from "#kernel/features/kernel-modules.ts";
import { loadTriangulate } from "#kernel/meshes/load-triangulate.ts";
import type { Triangulate } from "#kernel/meshes/planar-face-mesh.ts";
import { KernelSession, type KernelSessionOptions } from "#kernel/session/kernel-session.ts";

import { sharedFullLibrary } from "./full-library-thread.ts";
import { loadKernelLibrary } from "./kernel-library.ts";

let triangulate: Promise<Triangulate> | undefined;

/** A kernel like the one in the worker, in Node; the sessions of a worker thread share the loaded library. */
export async function openKernelSession(options?: KernelSessionOptions): Promise<KernelSession> {
  registerKernelModules();
  triangulate ??= loadTriangulate();
  return new KernelSession(await loadKernelLibrary(), await triangulate, {
    fullLibrary: sharedFullLibrary,
    ...options,
  });
}
