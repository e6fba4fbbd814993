/*
 * Puts two steps of one kind on a row of four circles, each on its own half, and checks that both
 * find their circles again after the row shrank to two and grew back to four. The makers `pins`,
 * `holes` and `bevels` each build the step for one half, and one test runs them all. The result is
 * compared by volume, so the steps of the two halves differ in size.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { circles, extrudeStep, faceRef, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { sketchingAgent } from "#test/support/sketch/sketching-agent.ts";

const onPlate = { targetBodyId: "body:plate" } as const;
/**
 * Circles at x = 5, 15, 25 and 35; the second half is what disappears at count 2.
 */
const halves = [
  ["circle0", "c1"],
  ["c2", "c3"],
] as const;

/**
 * Heights are 20 and 15. If the first step spread to "c2", that pin would rise from 15 to 20 and
 * the volume would show it.
 */
const pins = (regions: readonly string[], half: number): FeatureRecord =>
  extrudeStep(`pins${half}`, "s", {
    ...onPlate,
    operation: "join",
    distance: 20 - 5 * half,
    profile: { kind: "sketch", featureId: "s", regions },
  });

const holes = (ids: readonly string[], half: number, evaluation: EvaluationResult): FeatureRecord =>
  stepOf("hole", `holes${half}`, {
    face: faceRef(evaluation, "body:plate", "plate:end:0"),
    placements: ids.map((entityId) => ({ kind: "sketchPoint", featureId: "s", entityId })),
    holeType: "simple",
    diameter: 3 + half,
    extent: { kind: "through" },
  });

const bevels = (ids: readonly string[], half: number, evaluation: EvaluationResult): FeatureRecord =>
  stepOf("chamfer", `bevels${half}`, {
    edges: ids.map((id, place) => {
      // Place of the circle in the whole row: half 1, place 0 gives 2, which belongs to "c2" and
      // to the third region of `posts`.
      const number = 2 * half + place;
      return edgeRefAt(evaluation, "body:plate", `posts:end:${number}|posts:side:${number}:${id}`, "exact");
    }),
    mode: "equal",
    distance: 0.5 + half / 2,
  });

/**
 * Gives `bevels` the upper edges that it needs; it takes all four circles in one step.
 */
const posts = extrudeStep("posts", "s", {
  ...onPlate,
  operation: "join",
  distance: 20,
  profile: { kind: "sketch", featureId: "s", regions: halves.flat() },
});

it.each([{ made: pins }, { made: holes }, { made: bevels, on: [posts] }])(
  "leaves $made.name on their half of a row that gets fewer and then as many again",
  async ({ made, on = [] }) => {
    const { state, call } = await sketchingAgent([
      sketchStep("ground", rectangle([0, 0], 50, 20)),
      extrudeStep("plate", "ground"),
      sketchStep("s", circles([5, 10, 2])),
    ]);
    await call("sketch.pattern", { ids: ["circle0"], direction: [1, 0], spacing: 10, count: 4 });
    for (const step of on) state().addFeature(step);
    await state().whenSettled();
    const { evaluation } = state();
    // Both steps are made from the same evaluation, taken before either was added, so the second
    // does not depend on names that the first may change.
    for (const [half, ids] of halves.entries()) state().addFeature(made(ids, half, evaluation));
    await state().whenSettled();
    const volume = (): number | undefined => state().evaluation.bodies[0]?.volume;
    const before = volume();
    await call("sketch.editPattern", { patternId: "pat1", count: 2 });
    await call("sketch.editPattern", { patternId: "pat1", count: 4 });
    // Errors are spread into the compared object, so a single one fails the test even if the
    // volume is right. A missing body fails too, as `closeTo` does not match undefined.
    expect({ volume: volume(), ...state().evaluation.errors }).toEqual({ volume: expect.closeTo(before ?? 0, 3) });
  },
);
