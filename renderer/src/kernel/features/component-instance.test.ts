/*
 * Evaluates an instance step on a model of two blocks and checks the ids, names, places and source
 * links of the copies, then the refusals for missing bodies. The model is built once and each test
 * adds its own step to it.
 */
import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";
import { near } from "#test/support/values/near.ts";

const base = await showModel(blockStep("a", [2, 0, 0], [4, 1, 1]), blockStep("b", [0, 0, 5], [1, 1, 6]));
const instance = (bodyIds: readonly string[] | undefined) =>
  stepOf("componentInstance", "i", {
    source: { kind: "component", componentId: "c", bodyIds },
    placements: [
      { translate: [0, 0, 0] },
      { translate: [0, 0, 7], rotate: { axis: [0, 0, 2], angle: 90, origin: [1, 0, 0] } },
    ],
  });

it("places every body at every placement, linked to its original", async () => {
  const model = await base.with(instance(["body:a", "body:b"]));
  expect(model.names()).toEqual({ a: "a", b: "b", "i:0": "a (1)", "i:1": "b (1)", "i:2": "a (2)", "i:3": "b (2)" });
  // The block spans x 2 to 4 and y 0 to 1. A quarter turn about x = 1 takes that to x 0 to 1 and y
  // 1 to 3, and the shift lifts it by 7.
  expect(model.box("i:2")).toEqual([near([0, 1, 7]), near([1, 3, 8])]);
  const placement = near([0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 1, -1, 7, 1]);
  expect(model.body("i:2").instance).toEqual({ featureId: "i", index: 1, sourceBodyId: "body:a", placement });

  // The shape itself stands there too, not only its mesh.
  const changed = await model.rounded("i:2", "a:top", "a:side:0", 0.2);
  // Rounding an edge leaves the box as it was but ends the link to the original.
  expect(changed.box("i:2")).toEqual([near([0, 1, 7]), near([1, 3, 8])]);
  expect(changed.body("i:2").instance).toBeUndefined();
});

it.each([
  [undefined, "The instance lists no bodies of its component"],
  [["body:gone"], "(the component's body was deleted)"],
])("refuses the bodies %j", async (bodyIds, message) => {
  await expect(base.with(instance(bodyIds))).rejects.toThrow(message);
});
