import { expect, it } from "vitest";

import { openBodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

it("meshes bodies that lie beyond 2 GB in the library's memory", async () => {
  const { oc, body, results } = await openBodyWorkshop();
  // Nothing is written there, so the machine gives no memory for it. Ever smaller pieces fill the gaps below.
  const pieces = [];
  while (oc.wasmMemory.buffer.byteLength < 2 ** 31 + 2 ** 28) pieces.push(new oc.NCollection_Array1_double(1, 1e7));
  for (const length of [1e6, 1e5, 1e4, 1e3, 100]) {
    for (let count = 0; count < 20; count += 1) pieces.push(new oc.NCollection_Array1_double(1, length));
  }
  const { mesh, edges } = results.resultOf(body("part", solidMaker(oc).ball(10)), "final", new Map(), false).body;
  expect(mesh.indices.length).toBeGreaterThan(300);
  expect(edges.some(({ segments }) => segments.length > 30)).toBe(true);
});
