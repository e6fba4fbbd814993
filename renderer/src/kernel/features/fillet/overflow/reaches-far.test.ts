/*
 * Builds a slotted knob, rounds two of its top edges, then expects a wider fillet on edges of that
 * result to be rejected; both steps share one model, so the second acts on what the first left.
 */
import { expect, it } from "vitest";

import { blendBlock, edgeRefs, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

/** With a slot for a coin across its top. */
const knob: MakeSolid = (make) => make.cut(make.cylinder(15, 10), make.box([40, 3, 2], [-20, -1.5, 8]));

it("refuses a fillet along a slot that would come out round the whole knob, whose rim is rounded already", async () => {
  const model = emptyModel();
  const { body } = await blendBlock(knob, ["round|top#1", "round|top#3"], { kind: "fillet", radius: 0.8 }, model);
  // These names exist only once the first fillet is made, hence the lookup afterwards.
  const edges = edgeRefs(model, body, ["f:round:1|front~2", "front|top#3"]);
  const along = { id: "g", name: "Slot", suppressed: false, kind: "fillet", radius: 2.5, edges } as const;
  await expect(evaluateFilletChamfer(along, model.state, model.context)).rejects.toThrow("Fillet failed");
});
