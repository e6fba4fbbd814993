/*
 * Runs `bootKernel` against a stubbed `fetch` and checks the statuses it reports on the way, as
 * well as how it ends. `slowly` serves the real library from disk in two delayed pieces, so that a
 * report falls in the middle of the download; a 404 answer covers the failure. The stub gives the
 * same `Response` to every request, and a body can be read only once, so each boot needs a new
 * one.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { afterEach, expect, it, vi } from "vitest";

import type { KernelStatus } from "#kernel/library/kernel-status.ts";

import { bootKernel } from "./boot-kernel.ts";

const { resolve } = createRequire(import.meta.url);
/**
 * The first name is never opened, as the stub answers for it, but it shows up in the error
 * message.
 */
const files = { libraryWasm: "kernel.wasm", manifoldWasm: resolve("manifold-3d/manifold.wasm") };

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Starts the kernel from a server that gives this answer, and tells what it reported. */
async function boot(response: Response) {
  vi.stubGlobal("fetch", async () => response);
  const reports: KernelStatus[] = [];
  // A rejection becomes its text, such as "Error: …", so that a failed boot can be compared like
  // any other outcome.
  const outcome = await bootKernel(files, (status) => reports.push(status)).catch(String);
  return { outcome, reports };
}

/** The library in two pieces, with a pause between them that is worth a report. */
function slowly(headers: Record<string, string>): Response {
  const file = readFileSync(resolve("replicad-opencascadejs/wasm"));
  const pieces = [file.subarray(0, 10 * 2 ** 20), file.subarray(10 * 2 ** 20)];
  const source: UnderlyingDefaultSource<Uint8Array> = {
    async pull(controller) {
      await new Promise((wake) => void setTimeout(wake, 120));
      // After the second piece `shift` gives `undefined`, and the stream is closed.
      const piece = pieces.shift();
      if (piece) controller.enqueue(piece);
      else controller.close();
    },
  };
  // Nothing is fetched ahead, so that the pause begins with the download.
  const body = new ReadableStream(source, { highWaterMark: 0 });
  // `WebAssembly.instantiateStreaming` rejects an answer of another content type.
  return new Response(body, { headers: { "Content-Type": "application/wasm", ...headers } });
}

// The length of 20 MB is made up, so that the first 10 MB are half of it and give a progress of
// 0.4. With an encoding, the length counts compressed bytes, so neither total nor progress can be
// told.
it.each<[string, Record<string, string>, Partial<KernelStatus>]>([
  [
    "a file",
    { "Content-Length": `${20 * 2 ** 20}` },
    { message: "Loading CAD kernel… 10.0 of 20.0 MB", progress: 0.4 },
  ],
  [
    "a compressed file, whose size says nothing",
    { "Content-Length": "999", "Content-Encoding": "gzip" },
    { message: "Loading CAD kernel… 10.0 MB", progress: null },
  ],
])("reports the download of %s, and then that it is ready", async (_case, headers, halfWay) => {
  const { reports } = await boot(slowly(headers));
  // Only the first two and last two reports are fixed; how many come between depends on timing.
  expect(reports.slice(0, 2)).toMatchObject([{ message: "Loading CAD kernel…", progress: 0 }, halfWay]);
  expect(reports.slice(-2)).toMatchObject([
    { status: "loading", message: "Starting CAD kernel…", progress: 0.85 },
    { status: "ready", message: "CAD kernel ready", progress: 1, capabilities: { stepWrite: true } },
  ]);
});

it("compiles the server's own answer, as the browser keeps the code of no other", async () => {
  const compile = vi.spyOn(WebAssembly, "instantiateStreaming");
  const response = slowly({});
  await boot(response);
  // `toBe` asks for the same object: a new `Response` around the same bytes would fail.
  expect(compile.mock.calls[0]?.[0]).toBe(response);
});

it("reports why it can't be loaded, and fails with the same words", async () => {
  const { outcome, reports } = await boot(new Response("gone", { status: 404 }));
  const message = "CAD kernel failed to load: HTTP 404 for kernel.wasm";
  expect(reports.at(-1)).toEqual({ status: "error", message, progress: null, loadMs: null });
  expect(outcome).toBe(`Error: ${message}`);
});
