/** Whatever sizes people type for a maker part or a detail. */
import fc from "fast-check";
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { withArena } from "#kernel/library/arena.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { GrowingModel, SLANTED, stepOf } from "#test/support/kernel/growing-model.ts";
import { partStep, threadStep } from "#test/support/kernel/maker-steps.ts";
import { circles, extrudeStep, polygon, sketchStep } from "#test/support/kernel/solid-steps.ts";

/** A peg on a disc, with a mark and a slope drawn beside it. */
const base = new GrowingModel(
  sketchStep("disc", circles([30, -20, 15])),
  extrudeStep("block", "disc", { distance: -8 }),
  sketchStep("peg", circles([30, -20, 3.2])),
  extrudeStep("boss", "peg", { distance: 4, operation: "join" }),
  sketchStep("mark", circles([28, -4, 2]), { kind: "plane", plane: "XZ", offset: 0 }),
  sketchStep("slope", polygon([33.2, 3], [39, 0], [50, 9]), { kind: "plane", plane: "XZ", offset: -20 }),
);
/**
 * The wall of the disc, which both the emboss and the thicken step work on.
 */
const side = base.face("block", "block:side");

/**
 * Each step is paired with its kind, which fills the %s in the test's title. The sketches and
 * faces they name belong to the base model, so its ids must stay in line with these.
 */
const STEPS: readonly (readonly [string, FeatureRecord])[] = [
  ...(["gear", "knob", "pinHinge", "livingHinge", "snapFit", "grommet"] as const).map((kind) =>
    partStep(kind, {}, SLANTED),
  ),
  partStep("fastener", { part: "screw", length: 12 }),
  partStep("partPocket", { pocketType: "nutTrap", size: "M3", depth: 3, screwLength: 6, center: [38, -20, 0] }),
  stepOf("hole", "p", {
    face: base.face("block", "block:end"),
    placements: [{ kind: "point", u: 22, v: -20 }],
    holeType: "countersink",
    diameter: 3,
    countersinkDiameter: 6,
    extent: { kind: "through" },
  }),
  stepOf("emboss", "p", {
    face: side,
    profile: { kind: "sketch", featureId: "mark" },
    depth: -1,
    rotation: 20,
    shift: 0.5,
  }),
  stepOf("rib", "p", { sketchId: "slope", entityIds: ["line0"], thickness: 2, flip: false }),
  stepOf("thicken", "p", {
    source: { kind: "faces", faces: [side] },
    thickness: 2,
    direction: "both",
    operation: "new",
  }),
  threadStep(base, "block", "boss:side", { family: "custom", diameter: 6, pitch: 1.5, chamfer: false }),
].map((step) => [step.kind, step]);

/**
 * The weights add up to 15. Of eight factors about four leave their number alone, about three
 * scale it by 0.3 to 3, and an extreme such as zero, a negative or a huge one turns up in roughly
 * every second set.
 */
const factor = fc.oneof(
  { weight: 8, arbitrary: fc.constant(1) },
  { weight: 6, arbitrary: fc.integer({ min: 3, max: 30 }).map((tenths) => tenths / 10) },
  { weight: 1, arbitrary: fc.constantFrom(0, -1, 1e-7, 1e-3, 1e3, 1e8) },
);

/**
 * Scales only the numbers at the top level of a step, in the order of its properties; nested ones,
 * such as a placement or a centre, stay as they are. Numbers beyond the eighth find no factor and
 * keep their value.
 */
const scaled = (step: FeatureRecord, factors: readonly number[]): FeatureRecord => ({
  ...step,
  ...Object.fromEntries(
    Object.entries(step)
      .flatMap(([name, value]) => (typeof value === "number" ? [[name, value] as const] : []))
      .map(([name, value], index) => [name, value * (factors[index] ?? 1)]),
  ),
});

// Twelve whole models are built for each kind, all within the one time limit at the end.
it.each(STEPS)(
  "gives valid bodies or an ordinary failure for a %s of any size",
  (_, step) => {
    // The fixed seed draws the same twelve sets on each run, so the factors in a message can be
    // tried again.
    const outcomes = fc
      .sample(fc.array(factor, { minLength: 8, maxLength: 8 }), { seed: 5, numRuns: 12 })
      .map((factors) =>
        withArena(() => {
          // Only a string leaves the arena, with no shape or body in it.
          try {
            const { state, context } = new GrowingModel(...base.steps, scaled(step, factors));
            return [...state.bodies.values()].every(({ shape }) => context.isSolidValid(shape))
              ? "valid"
              : `invalid at ${factors.join()}`;
          } catch (error) {
            // A FeatureError is the ordinary way to turn sizes down; anything else is thrown on
            // and fails the test.
            if (error instanceof FeatureError) return "refused";
            throw error;
          }
        }),
      );
    // The set has to be exactly "valid", so a step that refuses all twelve samples fails too. An
    // invalid body shows up here with its factors.
    expect(new Set(outcomes.filter((outcome) => outcome !== "refused"))).toEqual(new Set(["valid"]));
  },
  120_000,
);
