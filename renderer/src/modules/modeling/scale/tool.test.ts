/*
 * Runs the scale tool against two blocks made by the kernel, from clicks and typed values to the
 * committed bodies. The same started tool serves several tests, as each action gives back a tool
 * and leaves the earlier one unchanged.
 */
import { expect, it } from "vitest";

import { bodyOf, faceOf, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";
import { rounded } from "#test/support/values/rounded.ts";

const model = await showModel(blockStep("a", [0, 0, 5], [20, 30, 15]), blockStep("b", [50, 0, 0], [60, 10, 10]));
const tool = startTool(model, "scale", faceOf("a", "top"));

it("scales about the base to the very size that is typed", async () => {
  expect(refusal(model, "scale")).toBe("Select the bodies to scale.");
  const { min, max } = (await tool.type("Scaled size Y", 100).commit()).body("a");
  // The base stays at z = 5. The factor is 100 / 30, so this also shows that enough decimals are
  // kept.
  expect([min[2], max[1] - min[1]]).toEqual([expect.closeTo(5, 5), expect.closeTo(100, 5)]);
});

it("scales a copy about a clicked corner", async () => {
  const atCorner = tool.click({ ...faceOf("a", "top"), point: [19, 29, 15] });
  expect([tool, atCorner].map((each) => each.badge("Scale centre").value)).toEqual(["base", ""]);
  expect(atCorner.choose("Scale centre", "Centre").step).toMatchObject({ center: [10, 15, 10] });
  const { result } = await atCorner.type("Scale factor", 2).choose("Scale or copy", "Copy").commit();
  // The click lands near the corner [20, 30, 15]. At factor 2 the minimum goes to 20 - 40, 30 - 60
  // and 15 - 20.
  expect(rounded(result.bodies.at(-1)?.min)).toEqual([-20, -30, -5]);
});

it("has a size for each axis, and comes back with the factor of the height", () => {
  const axes = tool.choose("Scaling", "Per axis").type("Scaled size X", 40).type("Scaled size Z", 40);
  expect(axes.step).toMatchObject({ factors: [2, 1, 4] });
  const uniform = axes.choose("Scaling", "Uniform").step;
  expect(uniform).toMatchObject({ factor: 4 });
  expect(uniform).not.toHaveProperty("factors");
});

it("keeps its factor in range, and its last body", () => {
  expect(tool.type("Scaled size Y", 0)).toBe(tool);
  // 150000 / 30 is 5000, which is clamped to 1000.
  expect(tool.type("Scaled size Y", 150_000).step).toMatchObject({ factor: 1000 });
  expect(tool.click(bodyOf("a"))).toBe(tool);
  expect(tool.click(bodyOf("b")).click(bodyOf("a")).step).toMatchObject({ bodyIds: ["body:b"] });
});
