/*
 * Checks through whole growth steps that a solid extended from one of its end faces gets no
 * needless faces or edges. A ring left between the old round wall and the new one would show as an
 * extra face. One test grows a plain rod in two ways, the other a block with rounded uprights.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { evaluateExtrude } from "#kernel/features/extrude/evaluate-extrude.ts";
import { blendBlock, box } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, faceRef, sketchStep } from "#test/support/kernel/solid-steps.ts";

/**
 * Opened once and shared by the cases of the rod.
 */
const session = await openKernelSession();

it.each(["start", "end"])("leaves no ring on a rod that grows at its %s", async (end) => {
  const rod = [sketchStep("disc", circles([0, 0, 3])), extrudeStep("rod", "disc")];
  const cap = faceRef(await session.evaluate(rod), "body:rod", `rod:${end}:0`);
  const offset = { id: "grown", name: "", kind: "offsetFace", suppressed: false, faces: [cap], distance: 5 };
  // The same growth by extruding the cap and by offsetting it; both must end in the same solid.
  const growths: readonly FeatureRecord[] = [extrudeStep("grown", cap, { distance: 5 }), offset];
  for (const growth of growths) {
    // oxlint-disable-next-line no-await-in-loop -- the kernel does one thing at a time
    const { bodies } = await session.evaluate([...rod, growth]);
    // Two caps and a single wall make three faces. The length is 10 + 5 = 15, so the volume is π ·
    // 3² · 15.
    expect(bodies.map(({ faces, volume }) => [faces.length, volume])).toEqual([[3, expect.closeTo(Math.PI * 9 * 15)]]);
  }
});

it.each(["top", "bottom"])("leaves no edge across the rounded corners of a block that grows at its %s", async (end) => {
  const model = emptyModel();
  const uprights = ["back|left", "back|right", "front|left", "front|right"];
  const { body, keys } = await blendBlock(box, uprights, { kind: "fillet" }, model);
  const signature = body.faces.find(({ key }) => key === end);
  if (!signature) throw new Error(`No ${end}`);
  // With its four uprights rounded, the block has four flat walls and four round ones next to the
  // cap, hence 8.
  const cap = { bodyId: body.id, key: end, signature: { ...signature, adjacentFaces: 8 } };
  evaluateExtrude(extrudeStep("grown", cap, { distance: 5 }), model.state, model.context);
  expect(body.faces).toHaveLength(keys.length);
});
