/*
 * Projects sketches and body edges onto faces and checks the areas of the resulting pieces, since
 * a projection divides faces without changing the solid. Flat faces on each test plane come first,
 * then the side of a cylinder, where the seam and the far side could add false pieces. The last
 * tests cover loose ends, edits of the sketch below a later fillet, and refusals. The rod and
 * block models are built once and serve as the base for several tests.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import { pointAbove, stepOf, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { circles, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";
import { near } from "#test/support/values/near.ts";

const { PI } = Math;
const project = (model: ShownModel, key: string, source: object = { kind: "sketch", featureId: "s" }, id = "p") =>
  stepOf("projectEdges", id, { source, faces: [model.face("a", key)] });
/** Of the pieces of one face, the smallest first. */
const areasOf = (model: ShownModel, key: string) =>
  model
    .body("a")
    .faces.flatMap((face) => (face.key.startsWith(key) ? face.area : []))
    .toSorted((a, b) => a - b);
const stroke = (p: Vec2, q: Vec2) =>
  ({ points: { p, q }, curves: { line: { kind: "line", a: "p", b: "q" } } }) as const;

it.each(TEST_PLANES)("divides a face on $name along a sketch, and along the edge of another body", async (plane) => {
  const on = (u: number) => ({ plane: plane.ref, center: pointAbove(plane, u, 0, 0) });
  const base = await showModel(
    primitiveStep("a", "box", { ...on(0), width: 20, depth: 10, height: 5 }),
    primitiveStep("pin", "cylinder", { ...on(6), radius: 1, height: 30 }),
    sketchStep("s", circles([-4, 0, 3]), plane.ref),
  );
  const once = await base.with(project(base, "a:top"));
  // The key of the remainder is looked up by its area, 200 less the circle of 9 PI, so the test
  // does not depend on how the pieces are numbered.
  const rest = once.body("a").faces.find(({ area }) => Math.abs(area - (200 - 9 * PI)) < 1e-6)?.key ?? "";
  const twice = await once.with(
    project(once, rest, { kind: "edges", edges: [base.edge("pin", "pin:top", "pin:side")] }, "q"),
  );
  expect(areasOf(twice, "a:top")).toEqual(near([PI, 9 * PI, 200 - 10 * PI]));
  // Six faces of the box and two more pieces; the volume stays 20 * 10 * 5.
  expect([twice.body("a").faces.length, twice.body("a").volume]).toEqual(near([8, 1000]));
});

// The rims lie at heights 10 and 90 above a face at 5. The pins are united first because projected
// edges must belong to one body.
it("traces edges at very different heights in one go", async () => {
  const union = { operation: "union", targetBodyId: "body:low", toolBodyIds: ["body:high"] };
  const base = await showModel(
    primitiveStep("a", "box", { width: 20, depth: 10, height: 5 }),
    primitiveStep("low", "cylinder", { center: [-6, 0, 0], radius: 1, height: 10 }),
    primitiveStep("high", "cylinder", { center: [6, 0, 0], radius: 1, height: 90 }),
    stepOf("boolean", "pins", union),
  );
  const edges = ["low", "high"].map((id) => base.edge("low", `${id}:top`, `${id}:side`));
  const model = await base.with(project(base, "a:top", { kind: "edges", edges }));
  expect(areasOf(model, "a:top")).toEqual(near([PI, PI, 200 - 2 * PI]));
});

const rod = await showModel(primitiveStep("a", "cylinder", { radius: 10, height: 30 }));
const beside = (plane: PrincipalPlane, offset: number) => ({ kind: "plane", plane, offset }) as const;
/** Of a window 10 wide and 6 high: it spans 60° of the cylinder. */
const WINDOW = 20 * PI;

it.each([
  ["YZ", 20, [1, 0]],
  ["YZ", -20, [-1, 0]],
  ["XZ", 20, [0, 1]],
] as const)(
  "makes one piece on the side of a cylinder that faces %s at %d, seam or not",
  async (plane, offset, [x, y]) => {
    // The rectangle would also meet the far side of the rod. Exactly two areas, adding up to the
    // whole side of 2 PI * 10 * 30 = 600 PI, show that it left no second window there.
    const model = await rod.with(
      sketchStep("s", rectangle([-5, 4], 10, 6), beside(plane, offset)),
      project(rod, "a:side"),
    );
    expect(areasOf(model, "a:side")).toEqual(near([WINDOW, 600 * PI - WINDOW], 2));
    const piece = model.body("a").faces.find(({ area }) => area < 70);
    // The middle of a 60° arc of radius 10 lies 10 * sin(30°) / (PI / 6) = 30 / PI from the axis;
    // the height is 4 + 6 / 2 = 7.
    expect(piece?.centroid).toEqual(near([(30 * x) / PI, (30 * y) / PI, 7], 2));
    expect(model.body("a").volume).toBeCloseTo(3000 * PI, 2);
  },
);

it.each([beside("YZ", 20), beside("XZ", 20)])(
  "divides a cylinder all the way round, and keeps that in a later projection, from %j",
  async (plane) => {
    // The stroke is wider than the rod, so it rings the side at height 20 and leaves bands of 400
    // PI and 200 PI. The window then comes out of the lower band, and the ring has to survive that
    // second split.
    const ringed = await rod.with(sketchStep("s", stroke([-20, 20], [20, 20]), plane), project(rod, "a:side"));
    const window = sketchStep("w", rectangle([-5, 4], 10, 6), plane);
    const model = await ringed.with(window, project(ringed, "a:side#1", { kind: "sketch", featureId: "w" }, "q"));
    expect(areasOf(model, "a:side")).toEqual(near([WINDOW, 200 * PI, 400 * PI - WINDOW], 2));
  },
);

const block = await showModel(blockStep("a", [0, 0, 0], [10, 10, 10]));

it("leaves out loose ends", async () => {
  // The spoke crosses the circle at (7, 5), which leaves one loose end inside and one outside.
  // Neither may remain, so the only straight edges are the 12 of the block.
  const spoke = together(circles([5, 5, 2]), stroke([5, 5], [9, 5]));
  const model = await block.with(sketchStep("s", spoke), project(block, "a:top"));
  expect(areasOf(model, "a:top")).toEqual(near([4 * PI, 100 - 4 * PI]));
  expect(model.body("a").edges.filter(({ curve }) => curve === "line")).toHaveLength(12);
});

it("follows its sketch, and leaves a later fillet where it is", async () => {
  // The line first divides the top into 30 and 70. Moved to 6 it gives 60 and 40, of which the
  // fillet along the far side takes a strip of 10, leaving 30.
  const divided = await block.with(sketchStep("s", stroke([3, -5], [3, 15])), project(block, "a:top"));
  const filleted = await divided.rounded("a", "a:top#2", "a:side:0");
  const moved = await filleted.edited("s", writtenSketch(stroke([6, -5], [6, 15])));
  expect(areasOf(moved, "a:top")).toEqual(near([30, 60]));
});

// The last stroke does reach the face but stops in its middle, so it divides nothing.
it.each<[WrittenSketch, string]>([
  [{ points: {} }, "Nothing to project: the sketch has no curves"],
  [circles([50, 0, 1]), "The projection does not reach the selected faces"],
  [stroke([5, -5], [5, 5]), "The projection does not split the faces"],
])("refuses %j", async (drawn, message) => {
  await expect(block.with(sketchStep("s", drawn), project(block, "a:top"))).rejects.toThrow(message);
});
