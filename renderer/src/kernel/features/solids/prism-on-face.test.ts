/*
 * Grows a rod from one of its caps, once by a further extrusion and once by an offset of that
 * face, and expects one plain cylinder from both.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, faceRef, sketchStep } from "#test/support/kernel/solid-steps.ts";

const session = await openKernelSession();

it.each(["start", "end"])("leaves no ring on a rod that grows at its %s", async (end) => {
  const rod = [sketchStep("disc", circles([0, 0, 3])), extrudeStep("rod", "disc")];
  const cap = faceRef(await session.evaluate(rod), "body:rod", `rod:${end}:0`);
  const offset = { id: "grown", name: "", kind: "offsetFace", suppressed: false, faces: [cap], distance: 5 };
  // Both can have the same id, as each is evaluated after the rod without the other.
  const growths: readonly FeatureRecord[] = [extrudeStep("grown", cap, { distance: 5 }), offset];
  for (const growth of growths) {
    // oxlint-disable-next-line no-await-in-loop -- the kernel does one thing at a time
    const { bodies } = await session.evaluate([...rod, growth]);
    // Two caps and one undivided round wall make three faces; a ring left where the growth begins
    // would add to them. The volume is that of radius 3 and length 15, of which the growth adds 5.
    expect(bodies.map(({ faces, volume }) => [faces.length, volume])).toEqual([[3, expect.closeTo(Math.PI * 9 * 15)]]);
  }
});
