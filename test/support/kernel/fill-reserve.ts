import type { Oc } from "#kernel/library/oc.ts";

const MEGABYTE = 2 ** 20 / Float64Array.BYTES_PER_ELEMENT;

/**
 * The library sets memory aside 128 MB at a time, which would hide a leak. This takes all but some 20 MB of it, for good;
 * nothing is written there, so the machine gives no memory for it.
 */
export function fillReserve(oc: Oc): void {
  const take = (megabytes: number) => new oc.NCollection_Array1_double(1, megabytes * MEGABYTE);
  const before = oc.wasmMemory.buffer.byteLength;
  while (oc.wasmMemory.buffer.byteLength === before) take(7);
  take(99);
}
