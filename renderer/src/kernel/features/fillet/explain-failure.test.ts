import { expect, it } from "vitest";

import { scannedVase } from "#test/support/kernel/scanned-vase.ts";

import { evaluateFilletChamfer } from "./evaluate-fillet-chamfer.ts";

it("says that a scan bends at every triangle, instead of advising a smaller radius", async () => {
  const { state, context, body } = await scannedVase();
  const bottom = body.faces.find(({ normal }) => normal?.[2] === -1);
  if (!bottom) throw new Error("no bottom");
  const face = { bodyId: body.id, key: bottom.key, signature: { ...bottom, adjacentFaces: 0 } };
  const step = { id: "f", name: "Fillet", kind: "fillet", suppressed: false, edges: [], radius: 5 } as const;
  const rounded = evaluateFilletChamfer({ ...step, rules: [{ kind: "faceEdges", face }] }, state, context);
  await expect(rounded).rejects.toThrow("the scan bends at every triangle");
});
