import manifoldWasm from "manifold-3d/manifold.wasm?url";
import libraryWasm from "replicad-opencascadejs/wasm?url";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { registerKernelModules } from "#kernel/features/kernel-modules.ts";
import type { SentRequest } from "#kernel/protocol/feature-transport.ts";
import { bootKernel } from "#kernel/session/boot-kernel.ts";
import { serveKernel } from "#kernel/session/serve-kernel.ts";

import { MODEL_OPERATIONS } from "./model-operations.ts";

registerDocumentModel();
registerKernelModules();

const receive = serveKernel(
  (report) => bootKernel({ libraryWasm, manifoldWasm }, report, { operations: MODEL_OPERATIONS }),
  (response, buffers = []) => self.postMessage(response, { transfer: [...buffers] }),
);

self.addEventListener("message", ({ data }: MessageEvent<SentRequest>) => receive(data));
