/*
 * Mirrors a small model across planes and about an axis, then compares names, boxes, volumes and
 * face centroids with the images worked out by hand or by reflection. The model is built once and
 * shared; each test adds its own steps to it.
 */
import { expect, it } from "vitest";

import { footOnPlane, vecMix, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { SLANTED, stepOf, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel, worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

/**
 * Unless a test overrides it, the plane is x = -1, which takes x to -2 - x, and nothing is
 * selected.
 */
const mirror = (fields: object) =>
  stepOf("mirror", "m", {
    bodyIds: [],
    plane: { kind: "plane", plane: "YZ", offset: -1 },
    keepOriginal: true,
    ...fields,
  });
const base = await showModel(
  blockStep("a", [1, 0, 0], [9, 6, 4]),
  primitiveStep("bore", "cylinder", { center: [3, 3, 0], radius: 1, height: 9, operation: "cut" }),
  primitiveStep("ring", "torus", { center: [20, 5, 0], radius: 4, radius2: 1 }),
  sketchStep("s", circles([5, 2, 1]), { kind: "plane", plane: "XZ", offset: 3 }),
);

it.each(TEST_PLANES)("mirrors bodies across $name with the names of all their faces", async ({ ref, frame }) => {
  const copied = await base.with(mirror({ bodyIds: ["body:a", "body:ring"], plane: ref }));
  expect(copied.names()).toEqual({ a: "a", ring: "ring", "m:0": "a (mirror)", "m:1": "ring (mirror)" });
  const inPlace = await copied.edited("m", { keepOriginal: false });
  // Going twice the way from a point to its foot on the plane lands on the mirror image: from x =
  // 9 with the foot at -1 it reaches -11.
  const imageOf = (point: Vec3) => vecMix(point, footOnPlane(point, frame.origin, frame.normal), 2);
  // With the original kept, the images are new bodies; mirrored in place, the body keeps its id
  // "a".
  for (const [id, image] of [
    ["a", copied.body("m:0")],
    ["ring", copied.body("m:1")],
    ["a", inPlace.body("a")],
  ] as const) {
    expect(image.volume).toBeCloseTo(base.body(id).volume, 5);
    expect(image.faces).toMatchObject(
      base.body(id).faces.map(({ key, centroid }) => ({ key, centroid: near(imageOf(centroid)) })),
    );
  }
});

it("takes an axis for a half turn", async () => {
  // The half turn about this line takes y to -2 - y and z to -z, so y from 0 to 6 becomes -8 to -2
  // and z from 0 to 4 becomes -4 to 0.
  const model = await base.with(mirror({ bodyIds: ["body:a"], axis: worldAxis("X", [0, -1, 0]) }));
  expect(model.box("m:0")).toEqual([near([1, -8, -4]), near([9, -2, 0])]);
});

it("makes sketches of sketches and faces, also of a body that is mirrored in place", async () => {
  // Sketches are numbered before faces, so "m:sketch:0" comes from "s" and "m:sketch:1" from the
  // top face.
  const step = mirror({ bodyIds: ["body:a"], keepOriginal: false, sketchIds: ["s"], faces: [base.face("a", "a:top")] });
  const model = await base.with(step, extrudeStep("rod", "m:sketch:0"));
  expect(model.box("rod")).toEqual([near([-8, 3, 1]), near([-6, 13, 3])]);
  // The bore makes the top a region with one hole, which tells it from the disc inside the bore.
  const plate = model.result.sketches.at(-1)?.profiles.find(({ holes }) => holes.length === 1);
  const profile = { kind: "sketch", featureId: "m:sketch:1", regions: [plate?.key ?? ""] } as const;
  const lid = await model.with(extrudeStep("lid", "", { profile }));
  // Block "a" spans x from 1 to 9, so its image spans -11 to -3. An outline taken after the body
  // had moved would end up back at 1 to 9.
  expect(lid.box("lid")).toEqual([near([-11, 0, 4]), near([-3, 6, 14])]);
  expect(lid.body("lid").volume).toBeCloseTo(10 * (48 - Math.PI), 4);
});

it("keeps a fillet of the image on its edge when the plane moves", async () => {
  const filleted = await (await base.with(mirror({ bodyIds: ["body:a"] }))).rounded("m:0", "a:top", "bore:side", 0.4);
  expect((await filleted.edited("m", { plane: SLANTED.ref })).besideRound("m:0")).toEqual(["a:top", "bore:side"]);
});

it.each([
  [{}, "Select bodies, sketches or planar faces to mirror"],
  [
    { faces: [base.face("a", "bore:side")] },
    "Only planar faces can be mirrored (as a profile); mirror the body instead",
  ],
])("refuses %j", async (fields, message) => {
  await expect(base.with(mirror(fields))).rejects.toThrow(message);
});
