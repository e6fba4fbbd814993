/*
 * Checks which way out a failed fillet offers, by matching part of the error message. One test
 * reaches the edges by a rule around a flat face of a scan, the other lists edge references read
 * from the solid's own topology. Both need the evaluation to reject.
 */
import { expect, it } from "vitest";

import { editedPart, make } from "#test/support/kernel/edited-part.ts";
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

// A retry at a tenth of the radius decides the advice: 0.4 fits a disc of radius 3 and height 2,
// while 0.1 still fails on the rods, which are flush because 2 + 3 = 5.
it.each([
  // The thinner rod runs flush with the side of the other one: the edge between them ends in a smooth place.
  [
    "a smaller radius would hardly help",
    make.fuse(make.cylinder(5, 30, [0, 0, -15]), make.cylinder(3, 30, [-15, 2, 0], [1, 0, 0])),
    1,
  ],
  ["try a smaller radius", make.cylinder(3, 2), 4],
])("advises: %s", async (advice, solid, radius) => {
  const { state, context, body } = editedPart(solid);
  const { edgeGeoms } = context.topologyOf(body.shape);
  // Keys and geometries share one index. Without straight edges, only rims and the curve between
  // the rods remain.
  const edges = context.edgeKeysOf(body).flatMap((key, index) => {
    const signature = edgeGeoms[index];
    return signature && signature.curve !== "line" ? { bodyId: body.id, key, signature } : [];
  });
  const fillet = { id: "f", name: "Fillet", kind: "fillet", suppressed: false, edges, radius } as const;
  await expect(evaluateFilletChamfer(fillet, state, context)).rejects.toThrow(advice);
});
