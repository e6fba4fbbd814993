/*
 * Drives the translate tool by clicks, step changes and typed values, and compares prompts, draft
 * steps and committed geometry with worked numbers. Both tests share one model that is built once,
 * and each starts its own run of the tool.
 */
import { expect, it } from "vitest";

import { bodyOf, faceOf, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";
import { onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { rounded } from "#test/support/values/rounded.ts";

const model = await showModel(
  blockStep("a", [0, 0, 0], [10, 10, 10]),
  blockStep("b", [50, 0, 0], [90, 40, 20]),
  sketchStep("pad", rectangle([0, 0], 6, 4), onXY(30)),
);
const pad = { kind: "sketchProfile", featureId: "pad" } as const;

it("moves a body from the middle of a face to a corner, and on by what is typed", async () => {
  const started = startTool(model, "translate", bodyOf("a")).click(faceOf("a", "bottom"));
  expect([started.prompt, started.step]).toEqual(["Start: face center. Click the end point.", null]);
  // The click lies 2 and 1 mm off the corner [90, 40, 20] and snaps to it. From the bottom centre
  // [5, 5, 0] that is a shift of [85, 35, 20], of which X is then typed over as 10.
  const moved = started.click({ ...faceOf("b", "top"), point: [88, 39, 20] });
  expect(moved.prompt).toBe("Moved to a vertex. Type a value, click another end point, or Done.");
  expect(moved.step).not.toHaveProperty("sketchIds");
  expect(rounded((await moved.type("Move X", 10).commit()).body("a").min)).toEqual([10, 35, 20]);
});

it("goes through its steps in order when nothing was selected", async () => {
  const empty = startTool(model, "translate");
  // With nothing chosen the step is refused, and the very same object comes back.
  expect(empty.goTo(1)).toBe(empty);
  // The first click picks body b and the last one drops it again, which leaves only the sketch.
  const chosen = empty.click(faceOf("b", "top")).click(pad).click(bodyOf("b"));
  expect(chosen.prompt).toBe("Click the bodies or sketches to move (0 bodies, 1 sketch), then Next.");
  expect(chosen.goTo(2)).toBe(chosen);
  const moved = chosen.goTo(1).click(pad).click(faceOf("b", "top"));
  expect(moved.step).toMatchObject({ bodyIds: [], sketchIds: ["pad"], from: [3, 2, 30], to: [70, 20, 20] });
  // The shift is [67, 18, -10], so the sketch's origin goes from [0, 0, 30] to [67, 18, 20].
  expect(rounded((await moved.commit()).result.sketches[0]?.frame.origin)).toEqual([67, 18, 20]);
  expect(moved.choose("Move or copy", "Copy").step).toMatchObject({ copy: true });
});
