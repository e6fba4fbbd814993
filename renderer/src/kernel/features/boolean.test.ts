/*
 * Runs boolean steps through a kernel session and checks the volumes, colours, warnings and errors
 * that come out. Several tests share three cubes through evaluate, which adds the boolean step and
 * one more extrusion after it. Two others build their own shapes, with a bore at a rim and with
 * grooves in a curved wall.
 */
import { expect, it } from "vitest";

import type { BooleanFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";
import { rounded } from "#test/support/values/rounded.ts";

const session = await openKernelSession();

/** A cube "body:a" of 20 mm, and two that reach 5 mm into it from both sides: "body:b" and "body:c". */
const cubes = (["a", "b", "c"] as const).flatMap((id, index) => [
  sketchStep(`square ${id}`, rectangle([[0, 15, -15][index] ?? 0, 0], 20, 20), onXY(index === 0 ? 0 : 10)),
  extrudeStep(id, `square ${id}`, { distance: 20, resultBodyName: id.toUpperCase() }),
]);

/**
 * Without other fields this unites A with both other cubes. The extrusion at the end gives a body
 * of 20 × 20 × 1 = 400 mm³, and its presence after a refused boolean shows that later steps still
 * run.
 */
const evaluate = (fields: Partial<BooleanFeature>) =>
  session.evaluate([
    ...cubes,
    {
      id: "step",
      name: "Boolean",
      kind: "boolean",
      suppressed: false,
      operation: "union",
      targetBodyId: "body:a",
      toolBodyIds: ["body:b", "body:c"],
      ...fields,
    } satisfies BooleanFeature,
    // Takes the colour of the next turn.
    extrudeStep("next", "square a", { distance: 1 }),
  ]);

// Each cube holds 20³ = 8000 mm³. B and C start 10 mm higher than A, so each shares 5 × 20 × 10 =
// 1000 with it: the union is 24 000 - 2000 = 22 000, and A without both is 6000. Tools are gone
// from the list unless keepTools is set, and keepTarget adds a body beside the unchanged A.
it.each<[fields: Partial<BooleanFeature>, bodies: readonly (readonly [name: string, volume: number])[]]>([
  [{ operation: "union" }, [["A", 22_000]]],
  [{ operation: "subtract" }, [["A", 6000]]],
  [
    { operation: "subtract", toolBodyIds: ["body:c"] },
    [
      ["A", 7000],
      ["B", 8000],
    ],
  ],
  [
    { operation: "intersect", toolBodyIds: ["body:b"] },
    [
      ["A", 1000],
      ["C", 8000],
    ],
  ],
  [
    { operation: "subtract", keepTools: true },
    [
      ["A", 6000],
      ["B", 8000],
      ["C", 8000],
    ],
  ],
  [
    { operation: "subtract", toolBodyIds: ["body:b"], keepTarget: true, keepTools: true },
    [
      ["A", 8000],
      ["B", 8000],
      ["C", 8000],
      ["A (subtract)", 7000],
    ],
  ],
])("makes what %o asks for", async (fields, expected) => {
  const { bodies, errors, warnings } = await evaluate(fields);
  expect([errors, warnings]).toEqual([{}, {}]);
  // The last body is the extra extrusion, which has no part in the result.
  expect(rounded(bodies.slice(0, -1).map(({ name, volume }) => [name, volume]))).toEqual(expected);
});

it.each<[operation: BooleanFeature["operation"], warning: string]>([
  ["subtract", 'Subtract: nothing is removed from "B": the other body lies beside it'],
  ["union", 'Union: a loose piece is left beside "B"; move the bodies until they overlap'],
])("says what a %s of two bodies that stand apart comes to", async (operation, warning) => {
  // B begins at x = 15 and C ends at x = 5, so there are 10 mm between them.
  const { warnings } = await evaluate({ operation, targetBodyId: "body:b", toolBodyIds: ["body:c"] });
  expect(warnings).toEqual({ step: warning });
});

it("cuts a bore that meets a round side and its rim in few places, where the library leaves an open solid", async () => {
  // The bore starts at x = 4.5 and the disc ends at x = 5, so it bites 0.5 mm deep at most. Its
  // radius of 3 equals the height of the disc, so it just touches the upper face. The disc alone
  // holds 5² × π × 3 = 75π, and a warning on the cut is expected along with the right volume.
  const { errors, warnings, bodies } = await session.evaluate([
    sketchStep("disc", circles([0, 0, 5]), onXY()),
    extrudeStep("a", "disc", { distance: 3 }),
    sketchStep("bore", circles([0, 0, 3]), { kind: "plane", plane: "YZ", offset: 4.5 }),
    extrudeStep("b", "bore", { distance: 4, operation: "cut", targetBodyId: "body:a" }),
  ]);
  expect([errors, warnings]).toEqual([{}, { b: expect.stringMatching(/^The subtraction (?:used|moved)/u) }]);
  expect(bodies[0]?.volume).toBeCloseTo(75 * Math.PI - 4.153, 2);
});

it("gives a new body the target's colour, and uses up a turn", async () => {
  const { bodies } = await evaluate({ toolBodyIds: ["body:b"], keepTarget: true });
  // Body "b" is missing because the tools are used up without keepTools. The new body takes a turn
  // although its colour is that of A, so the last one gets the colour after that.
  expect(bodies.map(({ id, color }) => [id, color])).toEqual([
    ["body:a", "#B8BCC2"],
    ["body:c", "#C7AE8E"],
    ["body:step", "#B8BCC2"],
    ["body:next", "#B79690"],
  ]);
});

// B and C both overlap A but not each other, so intersecting with one after the other ends with
// nothing. The volumes must still be those from before the step, although the first tool has
// already done its work by then.
it.each<[fields: Partial<BooleanFeature>, message: string]>([
  [{ toolBodyIds: [] }, "Select at least one tool body"],
  [{ toolBodyIds: ["body:b", "body:b"] }, "A tool body is listed twice"],
  [{ toolBodyIds: ["body:b", "body:a"] }, "A body cannot be combined with itself"],
  [
    { toolBodyIds: ["body:b", "body:c"], operation: "intersect" },
    "Intersect: the bodies do not overlap; nothing would remain",
  ],
  [{ toolBodyIds: ["body:gone"] }, "Missing reference: body of a deleted step"],
])("refuses %o and leaves the bodies alone", async (fields, message) => {
  const { bodies, errors } = await evaluate(fields);
  expect(errors).toEqual({ step: message });
  expect(rounded(bodies.map(({ volume }) => volume))).toEqual([8000, 8000, 8000, 400]);
});

/**
 * A slot 1.6 high with round ends of radius 0.8, whose centres lie 6 apart.
 */
const slot: WrittenSketch = {
  points: { a: [-3, 27.7], b: [3, 27.7], c: [3, 29.3], d: [-3, 29.3], right: [3, 28.5], left: [-3, 28.5] },
  curves: { below: line("a", "b"), east: arc("right", "b", "c"), above: line("c", "d"), west: arc("left", "d", "a") },
};

it("subtracts a pattern of grooves from a curved wall as well as single ones", async () => {
  // Half widths of three rectangles, stacked 33.25 apart, with the middle one the narrowest. The
  // grooves start 6 from the middle plane, where the sections reach 6.65 to 7, so they are
  // shallow. At a spacing of 4 and a height of 1.6, they leave 2.4 between them.
  const sections = [
    [10, 7],
    [8.5, 6.65],
    [10.5, 7],
  ] as const;
  const { bodies, errors, warnings } = await session.evaluate([
    ...sections.map(([x, y], index) =>
      sketchStep(`section ${index}`, rectangle([-x, -y], 2 * x, 2 * y), onXY(33.25 * index)),
    ),
    stepOf("loft", "handle", {
      profiles: sections.map((_, index) => ({ kind: "sketch", featureId: `section ${index}` })),
      operation: "new",
    }),
    sketchStep("slot", slot, { kind: "plane", plane: "XZ", offset: 6 }),
    extrudeStep("groove", "slot", { distance: 8 }),
    stepOf("pattern", "grooves", {
      bodyIds: ["body:groove"],
      pattern: { kind: "linear", direction: { kind: "world", axis: "Z" }, count: 4, spacing: 4 },
    }),
    stepOf("boolean", "step", {
      operation: "subtract",
      targetBodyId: "body:handle",
      toolBodyIds: ["body:groove", "body:grooves:1", "body:grooves:2", "body:grooves:3"],
    }),
  ]);
  expect([errors, warnings]).toEqual([{}, {}]);
  // A single volume is expected, since the four grooves are used up as tools.
  expect(bodies.map(({ volume }) => volume)).toEqual([expect.closeTo(16_333.367, 2)]);
});
