/*
 * Checks how `stepExportBodies` ties a body and its copy to one part. The shapes are empty, since
 * only their identity counts here.
 */
import { expect, it } from "vitest";

import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { stepExportBodies } from "./exports.ts";

it("writes copies of a body as one part, unless told otherwise", async () => {
  const oc = await loadKernelLibrary();
  const [shape, copyShape] = [new oc.TopoDS_Shape(), new oc.TopoDS_Shape()];
  // Column by column, so the 25 in the last column is a shift along x.
  const placement = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 25, 0, 0, 1];
  const lid: BodyRecord = { id: "lid", name: "Lid", color: "#B8BCC2", createdBy: "a", shape, faces: [] };
  const source = { sourceShape: shape, sourceBodyId: "lid", featureId: "b", index: 0, placement };
  const copy = { ...lid, id: "copy", name: "Lid 2", shape: copyShape, instance: { ...source, shape: copyShape } };
  const all = new Map([lid, copy].map((body) => [body.id, body]));
  const occurrences = (bodies: readonly BodyRecord[], options: Parameters<typeof stepExportBodies>[2]) =>
    stepExportBodies(bodies, all, options).map(({ occurrence }) => occurrence);

  const part = { definition: "lid", shape, name: "Lid" };
  // A name of blanks counts as none, so the body's own name is used. The original is an occurrence
  // of the part too, not only the copy.
  expect(occurrences([lid, copy], { names: { lid: "  " } })).toEqual([
    expect.objectContaining(part),
    { ...part, placement },
  ]);
  // The name chosen for the source body also reaches its copy, without the blanks around it.
  expect(occurrences([lid, copy], { names: { lid: " Cover " } })[1]?.name).toBe("Cover");
  // Without sharing, each body is written with its own shape.
  expect(occurrences([lid, copy], { sharedInstances: false })).toEqual([undefined, undefined]);
});
