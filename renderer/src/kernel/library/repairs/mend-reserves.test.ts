/*
 * Allocates and frees one large array again and again, and expects the memory not to grow after
 * the first time.
 */
import { expect, it } from "vitest";

import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

it("uses the memory of a large block again", async () => {
  const oc = await loadKernelLibrary();
  // 1,200,000 numbers of 8 bytes are 9.6 MB.
  const useNineMegabytes = (): void => new oc.NCollection_Array1_double(1, 1_200_000).delete();
  useNineMegabytes();
  const before = oc.wasmMemory.buffer.byteLength;
  for (let i = 0; i < 20; i++) useNineMegabytes();
  expect(oc.wasmMemory.buffer.byteLength).toBe(before);
});
