/*
 * Throws 300,000 exceptions, which at 32 bytes each would take 9.6 MB of stack, and then expects a
 * box still to be built.
 */
import { expect, it } from "vitest";

import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

it("has as much stack after many exceptions as before", async () => {
  const oc = await loadKernelLibrary();
  const isThrown = (): boolean => {
    try {
      // A direction of no length throws in its constructor.
      return new oc.gp_Dir(0, 0, 0).IsEqual(new oc.gp_Dir(), 0);
    } catch {
      return true;
    }
  };
  // Each would leave 32 bytes on a stack of 8 MB.
  for (let left = 300_000; left > 0 && isThrown(); left -= 1);
  expect(new oc.BRepPrimAPI_MakeBox(1, 2, 3).Shape().IsNull()).toBe(false);
}, 60_000);
