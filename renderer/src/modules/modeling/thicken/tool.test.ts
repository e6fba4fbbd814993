/*
 * Drives the thicken tool through selection, clicks, choices and commits on an evaluated model.
 * The tests share one `tool`, started on the top of block "a"; they can do so because a click or
 * choice returns its result and leaves `tool` as it was.
 */
import { expect, it } from "vitest";

import { faceOf, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";
import { onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/**
 * Block "a" measures 40 × 20 × 10 and "b" stands apart from it as the later body, so a wrong
 * target would show. The sketch is 5 × 4.
 */
const model = await showModel(
  blockStep("a", [0, 0, 0], [40, 20, 10]),
  blockStep("b", [50, 0, 0], [60, 10, 10]),
  sketchStep("pad", rectangle([0, 0], 5, 4), onXY(30)),
);
const top = faceOf("a", "top");
const tool = startTool(model, "thicken", top);

it("takes faces of one body only, and keeps the last of them", () => {
  expect(refusal(model, "thicken")).toBe("Select faces or a sketch profile to thicken.");
  expect(refusal(model, "thicken", top, faceOf("b", "top"))).toBe("All faces must belong to one body.");
  // `toBe` compares identity: a click that is turned down must hand back the very same tool, not
  // an equal copy.
  expect(tool.click(faceOf("b", "top"))).toBe(tool);
  expect(tool.click(top)).toBe(tool);
  expect(tool.click(faceOf("a", "side:0")).prompt).toMatch(/^2 faces\./u);
});

it("cuts from the body of its faces, not from the last body", async () => {
  const cut = tool.choose("Thicken direction", "Inside").choose("Operation", "Cut").type("Thickness", 3);
  expect(cut.handles).toMatchObject([{ base: [20, 10, 10], dir: [expect.closeTo(0), expect.closeTo(0), -1] }]);
  // The block holds 40 × 20 × 10 = 8000, and a cut of 3 below its top takes 40 × 20 × 3 = 2400,
  // which leaves 5600.
  expect((await cut.commit()).body("a").volume).toBeCloseTo(5600);
  expect(cut.choose("Operation", "New body").step).not.toHaveProperty("targetBodyId");
});

it("thickens a whole sketch in place of the faces, and a face in place of the sketch", async () => {
  const sketch = tool.click({ kind: "sketchProfile", featureId: "pad" });
  // The sketch area of 20 times the default thickness of 2 gives 40.
  expect((await sketch.commit()).body("made").volume).toBeCloseTo(40);
  expect(startTool(model, "thicken", { kind: "feature", featureId: "pad" }).step).toEqual(sketch.step);
  expect(sketch.click(faceOf("b", "top")).step).toMatchObject({ source: { faces: [{ key: "b:top" }] } });
});
