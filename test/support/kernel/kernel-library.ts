import { readFileSync } from "node:fs";
import { createRequire } from "node:module";

import type { Oc } from "#kernel/library/oc.ts";
import { openLibrary } from "#kernel/library/open-library.ts";

const wasmPath = createRequire(import.meta.url).resolve("replicad-opencascadejs/wasm");
let library: Promise<Oc> | undefined;

/** The CAD library in Node; one instance serves all tests of a worker thread, since it takes half a second to load. */
export function loadKernelLibrary(): Promise<Oc> {
  library ??= openLibrary(async (imports) => (await WebAssembly.instantiate(readFileSync(wasmPath), imports)).instance);
  return library;
}
