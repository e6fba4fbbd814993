/*
 * Runs the full OpenCascade library in a thread of its own, taking requests from the parent's
 * messages and posting the responses back. The global names must be set before loading begins, and
 * the WebAssembly is read from disk.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { parentPort } from "node:worker_threads";
import script from "opencascade.js/dist/opencascade.full.js?url";
import wasm from "opencascade.js/dist/opencascade.full.wasm?url";

import { loadFullLibrary } from "#kernel/full-library/worker/load.ts";
import { serveFullLibrary } from "#kernel/full-library/worker/serve.ts";

// In Node the library's script expects the names of a CommonJS module.
Object.assign(globalThis, { require: createRequire(script), __dirname: "." });

const receive = serveFullLibrary(
  loadFullLibrary(
    script,
    async (imports) => (await WebAssembly.instantiate(readFileSync(new URL(wasm)), imports)).instance,
  ),
  (response) => parentPort?.postMessage(response),
);

parentPort?.on("message", receive);
