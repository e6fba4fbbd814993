/*
 * Serves the full OpenCascade library from a worker: requests arrive as messages, and responses
 * are posted back.
 */
import script from "opencascade.js/dist/opencascade.full.js?url";
import wasm from "opencascade.js/dist/opencascade.full.wasm?url";

import type { FullLibraryRequest } from "#kernel/full-library/messages.ts";
import { loadFullLibrary } from "#kernel/full-library/worker/load.ts";
import { serveFullLibrary } from "#kernel/full-library/worker/serve.ts";

/**
 * Streaming compiles during the download, but rejects unless the file is served as
 * application/wasm.
 */
const receive = serveFullLibrary(
  loadFullLibrary(script, async (imports) => (await WebAssembly.instantiateStreaming(fetch(wasm), imports)).instance),
  (response) => self.postMessage(response, { transfer: [] }),
);

self.addEventListener("message", ({ data }: MessageEvent<FullLibraryRequest>) => receive(data));
