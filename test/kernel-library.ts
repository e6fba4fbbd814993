import { readFileSync } from "node:fs";
import { createRequire } from "node:module";

import init from "replicad-opencascadejs";

import type { Oc } from "#kernel/library/oc.ts";
import { trackLibraryObjects } from "#kernel/library/track-objects.ts";

const wasmPath = createRequire(import.meta.url).resolve("replicad-opencascadejs/wasm");
let library: Promise<Oc> | undefined;

/** The CAD library in Node; one instance serves all tests of a worker thread, since it takes half a second to load. */
export function loadKernelLibrary(): Promise<Oc> {
  library ??= init({ wasmBinary: readFileSync(wasmPath), print() {} }).then(trackLibraryObjects);
  return library;
}
