/*
 * Runs the kernel in a web worker: messages from the page go to the receiver that `serveKernel`
 * returns, and its responses are posted back. Booting gets the addresses of both WebAssembly
 * files, the model operations and a client for the full library, which has a worker of its own.
 * Model and kernel modules are registered before anything is served.
 */
import manifoldWasm from "manifold-3d/manifold.wasm?url";
import libraryWasm from "replicad-opencascadejs/wasm?url";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { registerKernelModules } from "#kernel/features/kernel-modules.ts";
import { FullLibrary } from "#kernel/full-library/client.ts";
import type { SentRequest } from "#kernel/protocol/feature-transport.ts";
import { bootKernel } from "#kernel/session/boot-kernel.ts";
import { serveKernel } from "#kernel/session/serve-kernel.ts";

import { MODEL_OPERATIONS } from "./model-operations.ts";

registerDocumentModel();
registerKernelModules();

const fullLibrary = new FullLibrary(
  () => new Worker(new URL("./full-library.worker.ts", import.meta.url), { type: "module" }),
);
const receive = serveKernel(
  (report) => bootKernel({ libraryWasm, manifoldWasm }, report, { operations: MODEL_OPERATIONS, fullLibrary }),
  (response, buffers = []) => self.postMessage(response, { transfer: [...buffers] }),
);

self.addEventListener("message", ({ data }: MessageEvent<SentRequest>) => receive(data));
