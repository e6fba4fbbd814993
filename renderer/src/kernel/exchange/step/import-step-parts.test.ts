/*
 * Imports one STEP assembly again and again, each time in an arena of its own, and expects the
 * WebAssembly memory to end at the size it had after the first import.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { withArena } from "#kernel/library/arena.ts";
import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { fillReserve } from "#test/support/kernel/fill-reserve.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { importStepParts } from "./import-step-parts.ts";

// In a file of its own: other tests would leave free memory behind, which hides a leak.
it("frees all that the reader holds", { timeout: 240_000 }, async () => {
  const oc = await loadKernelLibrary();
  const file = readFileSync(`${REAL_FILES.importer}/cax-if/as1-oc-214.stp`);
  const importOnce = () => withArena(() => importStepParts(oc, file, "as1.stp").parts.length);
  fillReserve(oc);
  // One import goes first, so that growth which happens only once isn't taken for a leak.
  importOnce();
  const before = oc.wasmMemory.buffer.byteLength;
  for (let time = 0; time < 60; time++) importOnce();
  expect(oc.wasmMemory.buffer.byteLength).toBe(before);
});
