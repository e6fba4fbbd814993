/*
 * Drives the draft tool on a model of two separate blocks and checks its refusals, the step it
 * builds and the volume after committing.
 */
import { expect, it } from "vitest";

import { faceOf, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";

/**
 * Block a measures 40 × 20 × 10, so 8000 in volume, and starts at a height of 5, where the neutral
 * plane is expected.
 */
const model = await showModel(blockStep("a", [0, 0, 5], [40, 20, 15]), blockStep("b", [50, 0, 0], [60, 10, 10]));
const [top, right, left] = [faceOf("a", "top"), faceOf("a", "side:0"), faceOf("a", "side:2")];
/**
 * The top is dropped at the start, which leaves the right face alone. Clicks return another tool,
 * so later tests still find this state.
 */
const tool = startTool(model, "draft", top, right);
/** What tilting one end of the block by 10° takes or adds. */
const WEDGE = (20 * 10 * 10 * Math.tan(Math.PI / 18)) / 2;

it.each([
  [[], "Select the side faces to draft."],
  [[right, faceOf("b", "side:0")], "All faces must belong to one body."],
  [[top], "Select side faces (not the top or bottom) to draft."],
])("refuses what it can't tilt: %#", (selection, reason) => expect(refusal(model, "draft", ...selection)).toBe(reason));

it("narrows the body upwards from its lowest point, or the other way", async () => {
  const both = tool.click(left).type("Draft angle", 10);
  expect(both.step).toMatchObject({ neutral: { plane: "XY", offset: 5 } });
  expect((await both.commit()).body("a").volume).toBeCloseTo(8000 - 2 * WEDGE);
  // Clicking the right face again removes it. Only the left one tilts, so a single wedge of about
  // 176.3 is added.
  const flipped = both.click(right).choose("Pull direction", "Towards it");
  expect((await flipped.commit()).body("a").volume).toBeCloseTo(8000 + WEDGE);
});

it("takes a flat face or a construction plane as the neutral plane", () => {
  expect(tool.click(top).step).toMatchObject({ faces: [{ key: "a:side:0" }], neutral: { face: { key: "a:top" } } });
  expect(tool.click({ kind: "datum", featureId: "slanted" }).step).toMatchObject({ neutral: { featureId: "slanted" } });
});

it("keeps its last face, and takes none of another body", () => {
  expect(tool.click(right)).toBe(tool);
  expect(tool.click(faceOf("b", "side:0"))).toBe(tool);
});

// The size is limited to between 0.1 and 45 and the sign is kept; zero counts as positive.
it.each([
  [60, 45],
  [-0.05, -0.1],
  [0, 0.1],
])("takes an angle of %d as %d", (typed, angle) =>
  expect(tool.type("Draft angle", typed).step).toMatchObject({ angle }),
);
