/*
 * Times one inward offset of a gear's top face, leaving out the making of the gear itself, and
 * checks the volume so that a fast but wrong result can't pass.
 */
import { expect, it } from "vitest";

import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";

it("makes a gear thinner by its face", async () => {
  const gear = await showModel(partStep("gear", { teeth: 30 }));
  const { volume } = gear.body("p");
  const top = gear.face("p", "p:top");
  const offset = stepOf("offsetFace", "o", { faces: [top], distance: -1 });
  const start = performance.now();
  const thinner = (await gear.with(offset)).body("p");
  reportAgainstYardstick("pushing a gear's face", performance.now() - start, 6000);
  // The flanks run along the normal, so moving by 1 removes exactly the area times 1.
  expect(volume - thinner.volume).toBeCloseTo(top.signature.area, 3);
});
