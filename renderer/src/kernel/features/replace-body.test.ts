/*
 * Swaps one block's geometry for that of a higher, slotted one and checks what must outlive the
 * swap: the body's id, its colour and the face keys by which a later fillet finds its edge.
 */
import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";

/**
 * In the new block the slot is 2 wide and 2 deep, so 600 − 40 = 560 remains and the top is split
 * into two faces.
 */
const base = await showModel(
  blockStep("old", [0, 0, 0], [10, 10, 5]),
  blockStep("new", [0, 0, 0], [10, 10, 6]),
  blockStep("slot", [4, 0, 4], [6, 10, 6], { operation: "cut" }),
);
const replace = (fields: object) =>
  stepOf("replaceBody", "r", { bodyId: "body:old", withBodyId: "body:new", ...fields });

it("gives a body another's geometry, on which the references to its faces still hold", async () => {
  const faceKeys = { "new:top": "old:top", "new:bottom": "old:bottom", "new:side:0": "old:side:0" };
  const model = await base.with(replace({ faceKeys }));
  expect(model.names()).toEqual({ old: "old" });
  expect(model.body("old")).toMatchObject({ color: base.body("old").color, volume: expect.closeTo(560, 6) });
  // The key map lists new:top alone; the other half of the top gets its key through its name
  // without the number.
  expect(model.body("old").faces).toContainEqual(expect.objectContaining({ key: "old:top#2", aliases: ["new:top#2"] }));

  const edges = [base.edge("old", "old:bottom", "old:side:0")];
  const filleted = await model.with(stepOf("fillet", "round", { edges, radius: 1 }));
  expect(filleted.besideRound("old")).toEqual(["new:side:1", "new:side:3", "old:bottom", "old:side:0"]);
});

it.each([
  ["body:old", "A body cannot replace itself"],
  ["body:gone", "Missing reference: the rebuilt body"],
])("refuses %s", async (withBodyId, message) => {
  await expect(base.with(replace({ withBodyId }))).rejects.toThrow(message);
});
