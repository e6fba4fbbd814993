/*
 * Tests the rib tool against evaluated models: when it refuses to start, which body it attaches
 * to, how clicks change its lines and how much material the rib adds. The models are built once at
 * the top and shared by the tests.
 */
import { expect, it } from "vitest";

import { createDraft } from "#store/tools/draft-tools.ts";
import { polyline } from "#test/support/kernel/profile-steps.ts";
import { bodyOf, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";
import { rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/**
 * One slanted line across the inner corner of the bracket, on a plane within the depth of the
 * body.
 */
const brace = sketchStep("brace", polyline([5, 20], [20, 5]), { kind: "plane", plane: "XZ", offset: 10 });
/**
 * Base and wall form an L of 3000 + 3000 - 500 = 5500, as they share a 5 by 20 by 5 block. The
 * separate third body comes last, which makes it the default target.
 */
const bodies = await showModel(
  blockStep("bracket", [0, 0, 0], [30, 20, 5]),
  blockStep("wall", [0, 0, 0], [5, 20, 30], { operation: "join", targetBodyId: "body:bracket" }),
  blockStep("other", [50, 0, 0], [60, 10, 10]),
);
const model = await bodies.with(brace, sketchStep("frame", rectangle([0, 0], 5, 5)));
const line = (featureId: string, entityId: string) => ({ kind: "sketchLine", featureId, entityId }) as const;

it("needs a line and a body", async () => {
  // The bodies alone have no sketch and the sketch alone has no body, so each refusal is reached
  // by itself.
  expect(refusal(bodies, "rib")).toBe("Draw the rib line in a sketch first.");
  expect(refusal(await showModel(brace), "rib")).toBe("A rib needs a body to attach to.");
});

it("grows on the last body that can be seen", () => {
  // Hiding the last body must move the default to the one before it.
  const source = { selection: [], evaluation: model.result, features: model.steps };
  expect(createDraft("rib", { ...source, hiddenBodyIds: ["body:other"] })).toMatchObject({
    draft: { targetBodyId: "body:bracket" },
  });
});

it("waits for its line, and fills the corner of the selected body", async () => {
  const waiting = startTool(model, "rib", bodyOf("bracket"));
  expect([waiting.prompt, waiting.step]).toEqual(["Click the sketch line of the rib.", null]);
  const tool = waiting.click(line("brace", "line0")).type("Rib thickness", -3);
  // The line cuts off a triangle with two legs of 15 in the corner, and the typed -3 counts as a
  // thickness of 3: 15 * 15 / 2 * 3 = 337.5 on top of 5500.
  expect((await tool.commit()).body("bracket").volume).toBeCloseTo(5500 + (3 * 15 * 15) / 2);
  expect(tool.choose("Rib side", "Other side").step).toMatchObject({ flip: true });
  // Clicking the only line can't remove it, so the very same tool comes back.
  expect(tool.click(line("brace", "line0"))).toBe(tool);
});

it("takes all lines of a selected sketch, and starts over with a line of another", () => {
  // The selected sketch brings all four sides of its rectangle, and the click takes line1 out
  // again.
  const tool = startTool(model, "rib", { kind: "feature", featureId: "frame" }).click(line("frame", "line1"));
  expect(tool.step).toMatchObject({ entityIds: ["line0", "line2", "line3"], targetBodyId: "body:other" });
  // Lines of two sketches never mix: the new sketch replaces the old one along with its lines.
  expect(tool.click(line("brace", "line0")).step).toMatchObject({ sketchId: "brace", entityIds: ["line0"] });
});
