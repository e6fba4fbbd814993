/*
 * Exercises moving, turning and scaling on small models whose results can be worked out by hand.
 * Most cases add a step to a shared base model and compare boxes, volumes, names or face keys.
 * Some then edit an earlier step, to see that later ones still find their geometry. The last table
 * checks the messages of refused input.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_SKETCH, ORIGIN_POINT_ID } from "#foundation/model/sketch/sketch.ts";
import { addProjectedGeometry } from "#foundation/sketch-edit/project/projected-geometry.ts";
import { pointAbove, SLANTED, stepOf, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel, worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

/**
 * Shared by the tests below, which add their steps through with() and compare against this model
 * as the unmoved state.
 */
const base = await showModel(
  blockStep("a", [0, 0, 0], [4, 2, 1]),
  blockStep("b", [10, 0, 0], [11, 1, 1]),
  sketchStep("s", rectangle([1, 1], 4, 2)),
);
const both = ["body:a", "body:b"];
/**
 * A transform that moves nothing. It names body "a" by itself, so bodyIds lists only the bodies
 * that go along.
 */
const still = { dx: 0, dy: 0, dz: 0, rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], bodyId: "body:a" };
/**
 * The step's id is "m", which is why copies are called "m", "m:0" or "m:sketch:0" below.
 */
const step = (kind: string, fields: object) => stepOf(kind, "m", { bodyIds: [], copy: false, ...fields });
const turn = (fields: object) => step("rotateAxis", { axis: worldAxis("Z"), angle: 90, ...fields });
/**
 * The move is the difference of the two points, [1, 2, 3].
 */
const shift = (fields: object) => step("translate", { from: [1, 1, 1], to: [2, 3, 4], ...fields });
/**
 * About [4, 0, 1] with factor 2, the corner [0, 0, 0] goes to [-4, 0, -1], while the corner [4, 2,
 * 1] goes to [4, 4, 1].
 */
const scale = (fields: object) => step("scale", { bodyIds: both, factor: 2, center: [4, 0, 1], ...fields });

// The box is that of body "a" after the move, and the copies are the ids expected for "a" and "b".
// In the first row, "a" lies at z -1 to 0 from the pivot. The turn about X brings it to y 0 to 1
// and z 0 to 2, the turn about Z to x -1 to 0 and y 0 to 4, and the shift and pivot then give [9,
// 0, 1] to [10, 4, 3].
it.each<[what: string, step: FeatureRecord, box: Vec3[], copies: string[], suffix?: string]>([
  [
    "turns about X, then Z, then shifts",
    step("transform", { ...still, bodyIds: ["body:b"], rx: 90, rz: 90, dx: 10, pivot: [0, 0, 1] }),
    [
      [9, 0, 1],
      [10, 4, 3],
    ],
    ["m", "m:0"],
  ],
  [
    "turns about a line",
    turn({ bodyIds: both, axis: worldAxis("Y", [5, 0, 0]), angle: -90 }),
    [
      [4, 0, -5],
      [5, 2, -1],
    ],
    ["m:0", "m:1"],
  ],
  [
    "moves from point to point",
    shift({ bodyIds: both }),
    [
      [1, 2, 3],
      [5, 4, 4],
    ],
    ["m:0", "m:1"],
  ],
  [
    "stays",
    shift({ bodyIds: both, to: [1, 1, 1] }),
    [
      [0, 0, 0],
      [4, 2, 1],
    ],
    ["m:0", "m:1"],
  ],
  [
    "scales about a point",
    scale({}),
    [
      [-4, 0, -1],
      [4, 4, 1],
    ],
    ["m:0", "m:1"],
    "scaled",
  ],
  [
    "scales by 1",
    scale({ factors: [1, 1, 1] }),
    [
      [0, 0, 0],
      [4, 2, 1],
    ],
    ["m:0", "m:1"],
    "scaled",
  ],
])("%s, in place and as a copy", async (_what, move, box, [first = "", second = ""], suffix = "copy") => {
  const moved = await base.with(move);
  expect(moved.box("a")).toEqual(box.map((corner) => near(corner)));
  // The same step is switched to copying, so the copy must land where the body itself went before.
  const copied = await moved.edited("m", { copy: true });
  expect(copied.names()).toEqual({ a: "a", b: "b", [first]: `a (${suffix})`, [second]: `b (${suffix})` });
  expect([copied.box("a"), copied.box(first)]).toEqual([base.box("a"), box.map((corner) => near(corner))]);
  expect(copied.body(second).color).toBe(base.body("b").color);
  // The copy's faces answer to the keys of the original.
  expect(copied.centroid(first, "a:side:0")).toEqual(near(moved.centroid("a", "a:side:0")));
});

it.each([
  [turn({ bodyIds: both, angle: 10 }), { angle: 190 }],
  [scale({}), { factor: 30 }],
])("keeps a later fillet on its edge when a $kind changes", async (move, change) => {
  const filleted = await (await base.with(move)).rounded("a", "a:top", "a:side:0", 0.3);
  const changed = await filleted.edited("m", change);
  // The round runs between the top and side 0 and ends at sides 1 and 3. Had it jumped to another
  // edge after the change, this list would differ.
  expect(changed.besideRound("a")).toEqual(["a:side:0", "a:side:1", "a:side:3", "a:top"]);
  expect(changed.result.warnings).toEqual({});
});

it("scales by a factor for each axis, and flat faces stay planes", { timeout: 120_000 }, async () => {
  const bore = primitiveStep("bore", "cylinder", { radius: 2, height: 10, center: [4, 0, 0], operation: "cut" });
  const drilled = await showModel(blockStep("a", [0, -3, 0], [8, 3, 10]), bore);
  const scaled = await drilled.with(scale({ bodyIds: ["body:a"], factors: [3, 1, 0.5] }));
  // The block holds 8 by 6 by 10, or 480, less a bore of 40π. The factors multiply to 1.5.
  expect(scaled.body("a").volume).toBeCloseTo(1.5 * (480 - 40 * Math.PI), 2);
  // From the centre [4, 0, 1], x reaches 4 - 12 and 4 + 12, and z runs from 1 - 0.5 to 1 + 4.5.
  expect(scaled.box("a")).toEqual([near([-8, -3, 0.5], 3), near([16, 3, 5.5], 3)]);
  expect(scaled.face("a", "a:top").signature).toMatchObject({
    normal: near([0, 0, 1]),
    centroid: near([4, 0, 5.5], 2),
  });
  // A straight edge must still be known as a line, and the fillet after it must find its
  // neighbours by name.
  expect(scaled.edge("a", "a:top", "a:side:0").signature.curve).toBe("line");
  const filleted = await scaled.rounded("a", "a:top", "a:side:0");
  expect(filleted.besideRound("a")).toEqual(["a:side:0", "a:side:1", "a:side:3", "a:top"]);
});

// Tilting the top by 45° about its edge at x 0 lifts the far side from z 1 to z 5. The mean height
// is then 3 over a base of 8, which makes 24. In the edge case the side profile has an area of
// 9.4, times a depth of 2.
it.each([
  ["face", { faces: [base.face("a", "a:top")], axis: worldAxis("Y", [0, 0, 1]), angle: -45 }, 24],
  // From x 4, z 1 to x 3.6, z 3.8.
  [
    "edge",
    { edges: [base.edge("a", "a:top", "a:side:0")], axis: worldAxis("Y", [1, 0, 2]), angle: -53.130_102_354 },
    18.8,
  ],
])("turns a single %s, and its neighbours follow", async (_what, fields, volume) => {
  expect((await base.with(turn(fields))).body("a").volume).toBeCloseTo(volume, 4);
});

it.each([
  [false, "s"],
  [true, "m:sketch:0"],
])("turns a sketch for later steps (copy: %s)", async (copy, id) => {
  // A quarter turn about X stands the sketch up: its y of 1 to 3 becomes z, and the extrusion runs
  // 10 along negative y.
  const model = await base.with(turn({ sketchIds: ["s"], axis: worldAxis("X"), copy }), extrudeStep("e", id));
  expect(model.box("e")).toEqual([near([1, -10, 1]), near([5, 0, 3])]);
});

it("moves and turns projected geometry from where its source is now, each time from where it then is", async () => {
  const source = { kind: "face", ref: base.face("a", "a:top") } as const;
  const corners: Vec2[] = [
    [0, 0],
    [4, 0],
    [4, 2],
    [0, 2],
  ];
  // The remainder closes the outline, joining the last corner to the first.
  const lines = corners.map((a, index) => ({ kind: "line", a, b: corners[(index + 1) % 4] ?? a }) as const);
  const outline = {
    ...sketchStep("p", { points: {} }),
    ...addProjectedGeometry(EMPTY_SKETCH, source, lines, false)?.sketch,
  };
  const model = await base.with(outline, shift({ sketchIds: ["p"] }), extrudeStep("e", "p"));
  // The wider block spans x -1 to 5, as it grows about its middle. Shifted by [1, 2, 3], that
  // gives 0 to 6, so the projection was renewed before the move.
  expect((await model.edited("a", { width: 6 })).box("e")).toEqual([near([0, 2, 3]), near([6, 4, 13])]);
  const quarter = turn({ sketchRegions: [{ featureId: "p", regions: ["l1+l2+l3+l4"] }] });
  // Two quarter turns make a half turn, which takes x -1 to 5 into -5 to 1 and y 0 to 2 into -2 to
  // 0.
  const turned = await base.with(outline, quarter, { ...quarter, id: "again" }, extrudeStep("e", "p"));
  expect((await turned.edited("a", { width: 6 })).box("e")).toEqual([near([-5, -2, 0]), near([1, 0, 10])]);
});

it.each([
  [false, "slanted"],
  [true, "m:datum:0"],
])("turns a construction plane (copy: %s)", async (copy, featureId) => {
  const { result } = await base.with(turn({ datumIds: ["slanted"], copy }));
  const [x, y, z] = SLANTED.frame.origin;
  // A quarter turn about Z takes [x, y, z] to [-y, x, z], and so a normal along [1, -2, 3] to [2,
  // 1, 3].
  expect(result.datums?.at(-1)).toMatchObject({
    featureId,
    center: near([-y, x, z]),
    frame: { normal: near(vecNormalize([2, 1, 3])) },
  });
  expect(result.datums).toHaveLength(copy ? 2 : 1);
});

it.each(TEST_PLANES)("turns a single profile on $name the way a body would turn", async (plane) => {
  const sketch = sketchStep("two", together(rectangle([1, 1], 4, 2), circles([30, 0, 2])), plane.ref);
  // Both points lie over the same spot of the plane, at different heights, so the axis through
  // them is perpendicular to it, as turning a profile within its sketch requires.
  const ends = {
    a: { kind: "point", point: pointAbove(plane, -1, 0, 5) },
    b: { kind: "point", point: pointAbove(plane, -1, 0, 9) },
  };
  const drawn = await showModel(
    sketch,
    stepOf("constructionAxis", "pin", { definition: { kind: "twoPoints", ...ends } }),
  );
  // Picks the rectangle with its area of 8, as the circle of radius 2 has about 12.6.
  const regions = drawn.result.sketches[0]?.profiles.filter(({ area }) => area < 9).map(({ key }) => key) ?? [];
  const extrude = extrudeStep("e", "two", { profile: { kind: "sketch", featureId: "two", regions } });
  const about = { axis: { kind: "construction", featureId: "pin" }, angle: 40 };
  // Turning before extruding and extruding before turning must end in the same box.
  const asProfile = await drawn.with(turn({ ...about, sketchRegions: [{ featureId: "two", regions }] }), extrude);
  const asBody = await drawn.with(extrude, turn({ ...about, bodyIds: ["body:e"] }));
  expect(asProfile.box("e")).toEqual(asBody.box("e").map((corner) => near(corner)));
});

it("keeps a profile where a formula puts it, also when a number put it there before", async () => {
  const place = {
    id: "m1",
    name: "d1",
    kind: "horizontalDistance",
    refs: [ORIGIN_POINT_ID, "centre0"],
    value: 5,
  } as const;
  const drawn = (fields: object) =>
    base.with(sketchStep("disc", circles([5, 0, 1]), onXY(), { dimensions: [{ ...place, ...fields }] }));
  const aside = turn({ sketchRegions: [{ featureId: "disc", regions: ["circle0"] }] });
  const typed = await drawn({});
  // No expectation is needed: the test fails if this rejects.
  await typed.with(aside);
  // The formula also comes to 5, so the refusal depends on how the value is given and not on its
  // size.
  const computed = await drawn({ expression: "2 + 3" });
  await expect(computed.with(aside)).rejects.toThrow("Dimension d1 (2 + 3) fixes its position");
});

// Two turns of 45° about the line at x 1 stand the XY plane upright there, so the piece cut from
// "a" ends at x 1.
it("adds up the turns of an image, whose plane then splits a body", async () => {
  const about = { imageIds: ["image"], axis: worldAxis("Y", [1, 0, 0]), angle: 45 };
  const elements = [{ kind: "image", imageId: "image", plane: onXY() }];
  const image = stepOf("referenceImage", "image", {});
  const split = stepOf("split", "cut", { bodyId: "body:a", elements });
  const model = await base.with(image, turn(about), { ...turn(about), id: "again" }, split);
  expect(model.box("cut")).toEqual([near([0, 0, 0]), near([1, 2, 1])]);
});

// In the first row "a" is named twice, once by the transform itself and once in the list.
it.each<[FeatureRecord, string]>([
  [step("transform", { ...still, bodyIds: both }), "A body is listed twice"],
  [turn({ bodyIds: both, angle: 361 }), "Rotation angle must be between -360° and 360°"],
  [turn({}), "Select the bodies, faces, edges, sketches, planes or images to rotate"],
  [turn({ faces: [base.face("a", "a:top")], copy: true }), "Faces, edges and single profiles turn in place"],
  [turn({ imageIds: ["m"], angle: 0 }), "Missing reference"],
  [
    turn({ sketchRegions: [{ featureId: "s", regions: ["x"] }], axis: worldAxis("X") }),
    "turns in its sketch plane only",
  ],
  [
    turn({ sketchRegions: [{ featureId: "s", regions: ["x"] }] }),
    "Turning the profile failed: That profile no longer exists.",
  ],
  [shift({ sketchIds: ["s", "s"] }), "A sketch is listed twice"],
  [scale({ factors: [1, 0, 1] }), "Scale factors must be between 0.001 and 1000"],
])("refuses %j", async (move, message) => {
  await expect(base.with(move)).rejects.toThrow(message);
});
