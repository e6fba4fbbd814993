/*
 * Checks that coordinates are still read rightly after the memory's buffer was replaced, and that
 * a deleted point throws.
 */
import { expect, it } from "vitest";

import { fillReserve } from "#test/support/kernel/fill-reserve.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { toVec3 } from "./geometry/edge-geometry.ts";

it("reads coordinates wherever the memory is, but not those of deleted objects", async () => {
  const oc = await loadKernelLibrary();
  // A direction is brought to length 1, so its -5 is read as -1 below.
  const [point, direction] = [new oc.gp_Pnt(1, 2, 3), new oc.gp_Dir(0, 0, -5)];
  const before = oc.wasmMemory.buffer;
  fillReserve(oc);
  expect(oc.wasmMemory.buffer).not.toBe(before);
  point.SetY(7);
  expect([point, direction].map(toVec3)).toEqual([
    [1, 7, 3],
    [0, 0, -1],
  ]);
  point.delete();
  expect(() => toVec3(point)).toThrow("deleted");
});
