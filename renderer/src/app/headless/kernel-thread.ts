/*
 * Runs the CAD kernel in a worker thread: messages from the parent go to the served kernel, and
 * its responses go back with their buffers. Logging and the registrations come first, before the
 * kernel is set up to boot.
 */
import manifoldWasm from "manifold-3d/manifold.wasm?url";
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { parentPort, workerData } from "node:worker_threads";
import libraryWasm from "replicad-opencascadejs/wasm?url";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { registerKernelModules } from "#kernel/features/kernel-modules.ts";
import { FullLibrary } from "#kernel/full-library/client.ts";
import { bootKernel } from "#kernel/session/boot-kernel.ts";
import { serveKernel } from "#kernel/session/serve-kernel.ts";

import { MODEL_OPERATIONS } from "../model-operations.ts";

import { isLogLevel, logToStandardError } from "./log.ts";
import { NodeWorker } from "./node-worker.ts";

// A thread has a console of its own, so the main thread's setting doesn't reach it. The level
// comes as the worker's data; anything unknown counts as "warn".
logToStandardError(isLogLevel(workerData) ? workerData : "warn");
registerDocumentModel();
registerKernelModules();

const files = { libraryWasm: readFileSync(new URL(libraryWasm)), manifoldWasm: fileURLToPath(manifoldWasm) };
const fullLibrary = new FullLibrary(() => new NodeWorker(new URL("full-library-thread.cjs", import.meta.url)));
const receive = serveKernel(
  (report) => bootKernel(files, report, { operations: MODEL_OPERATIONS, fullLibrary }),
  (response, buffers = []) =>
    parentPort?.postMessage(
      response,
      buffers.filter((buffer) => buffer instanceof ArrayBuffer),
    ),
);

parentPort?.on("message", receive);
