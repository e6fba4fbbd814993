/*
 * Checks construction planes and axes against one shared model, a block of 20 by 40 by 10 and an
 * upright pin of radius 8. Each case adds a single step called d to that model and then compares
 * the stored datum or the refusal message. Two further tests cover the line between slanted planes
 * and a sketch that follows its datum after an edit.
 */
import { expect, it } from "vitest";

import { vecAdd, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import { pointAbove, SLANTED, stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel, worldAxis } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

const base = await showModel(
  blockStep("a", [0, 0, 0], [20, 40, 10]),
  primitiveStep("pin", "cylinder", { center: [50, 5, 0], radius: 8, height: 20 }),
);
/**
 * These helpers write the references by hand: a world plane, a side of the block and a free point.
 */
const world = (plane: PrincipalPlane, offset = 0) => ({ kind: "plane", plane, offset });
const side = (role: string) => ({ kind: "face", face: base.face("a", `a:${role}`) });
const at = (...point: number[]) => ({ kind: "point", point });
const [long, rim] = [base.edge("a", "a:top", "a:side:0"), base.edge("pin", "pin:top", "pin:side")];
const round = base.face("pin", "pin:side");
/**
 * Both builders use the id d, which the expectations look for as featureId.
 */
const plane = (kind: string, fields: object, flip = false) =>
  stepOf("constructionPlane", "d", { definition: { kind, ...fields }, flip });
const axis = (kind: string, fields: object, flip = false) =>
  stepOf("constructionAxis", "d", { definition: { kind, ...fields }, flip });
const half = Math.SQRT1_2;

// The expected values follow from the block and pin. The side at x = 0 has an area of 400, hence
// size 15, and an offset of 3 along its outward normal puts the center at x = -3. In the first
// row, flip turns the normal but leaves the center at y = 1 + 10 = 11. The angle row ends on its
// axis at (10, 3, 0), the foot of the face's middle (10, 20, 10).
it.each<[step: FeatureRecord, normal: Vec3, center: Vec3, size: number]>([
  [plane("offset", { base: world("XZ", 1), distance: 10 }, true), [0, -1, 0], [0, 11, 0], 40],
  [plane("offset", { base: side("side:2"), distance: 3 }), [-1, 0, 0], [-3, 20, 5], 15],
  [plane("offset", { base: SLANTED.ref, distance: -4 }), SLANTED.frame.normal, pointAbove(SLANTED, 0, 0, -4), 50],
  [
    plane("angle", { base: side("top"), axis: worldAxis("X", [0, 3, 0]), angle: 45 }),
    [0, -half, half],
    [10, 3, 0],
    0.75 * Math.sqrt(800),
  ],
  [plane("threePoints", { points: [at(0, 0, 3), at(3, 0, 3), at(0, 3, 3)] }), [0, 0, 1], [1, 1, 3], 8],
  [plane("midplane", { a: side("side:2"), b: world("YZ", 30) }), [-1, 0, 0], [15, 10, 2.5], 40],
  [plane("tangent", { face: round, angle: 90 }), [0, 1, 0], [50, 13, 10], 0.75 * Math.sqrt(320 * Math.PI)],
  [axis("edge", { edge: rim }), [0, 0, 1], [50, 5, 20], 16],
  [axis("cylinder", { face: round }, true), [0, 0, -1], [50, 5, 10], 23],
  [
    axis("twoPoints", { a: { kind: "edgeMid", edge: long }, b: { kind: "edgeEnd", edge: long, near: [0, 33, 0] } }),
    [0, 1, 0],
    [20, 30, 10],
    15,
  ],
  [axis("twoPoints", { a: { kind: "circleCenter", edge: rim }, b: at(53, 9, 20) }), [0.6, 0.8, 0], [51.5, 7, 20], 10],
  [axis("planes", { a: world("XY", 2), b: side("side:0") }), [0, 1, 0], [20, 10, 2], 40],
  [axis("meshCylinder", { point: [1, 2, 3], dir: [0, 2, 2], size: 0.5 }), [0, half, half], [1, 2, 3], 1],
])("places %j", async (step, normal, center, size) => {
  const datum = (await base.with(step)).result.datums?.at(-1);
  // Other fields of the datum are ignored here, so a wrong kind would go unnoticed.
  expect(datum).toMatchObject({
    featureId: "d",
    frame: { normal: near(normal) },
    center: near(center),
    size: expect.closeTo(size, 3),
  });
});

it("finds the line in which two slanted planes meet", async () => {
  const datum = (await base.with(axis("planes", { a: SLANTED.ref, b: world("XZ", 7) }))).result.datums?.at(-1);
  // For an axis, the frame's normal is the direction of the line. If the datum were missing, the
  // fallback would still fail the test, because the plane's origin plus its own normal lies off
  // that plane.
  const { origin, normal } = datum?.frame ?? SLANTED.frame;
  for (const point of [origin, vecAdd(origin, normal)]) {
    // Two points of the line must both have y = 7 and no distance to the slanted plane, which
    // proves the whole line lies in both.
    expect([point[1], vecDot(vecSub(point, SLANTED.frame.origin), SLANTED.frame.normal)]).toEqual(near([7, 0]));
  }
});

// The sketch is given a slanted frame that doesn't fit datum d, so the upright box in the result
// shows that the datum decides.
it("carries a sketch along when the face that it rests on moves", async () => {
  const onPlane = sketchStep("s", rectangle([0, 0], 1, 1), {
    kind: "construction",
    featureId: "d",
    frame: SLANTED.frame,
  });
  const model = await base.with(plane("offset", { base: side("top"), distance: 5 }), onPlane, extrudeStep("e", "s"));
  // The top rises from 10 to 30, the plane lies 5 above it and the extrusion adds 10, which gives
  // a box from 35 to 45.
  expect((await model.edited("a", { height: 30 })).box("e")).toEqual([near([0, 0, 35]), near([1, 1, 45])]);
});

// The values of 1e308 are finite, so they pass the number checks and must be caught by the reach
// check.
it.each<[FeatureRecord, string]>([
  [
    plane("angle", { base: world("XY"), axis: worldAxis("Z"), angle: 1 }),
    "The axis must be parallel to the reference plane",
  ],
  [plane("threePoints", { points: [at(0, 0, 0), at(1, 1, 1), at(3, 3, 3)] }), "The three points lie on one line"],
  [plane("threePoints", { points: [at(0, 1e308, 5), at(10, 0, 5), at(0, 10, 5)] }), "This place is too far away"],
  [plane("offset", { base: world("XY"), distance: 1e308 }), "This place is too far away"],
  [plane("midplane", { a: world("XY"), b: world("XZ") }), "A midplane needs two parallel planes or faces"],
  [plane("midplane", { a: world("XY"), b: side("bottom") }), "The two planes coincide"],
  [plane("tangent", { face: side("top").face, angle: 0 }), "A tangent plane needs a cylindrical face"],
  [plane("meshFacet", { point: [0, 0, 0], normal: [0, 0, 0], size: 1 }), "The mesh facet plane is not valid"],
  [
    axis("twoPoints", { a: { kind: "circleCenter", edge: long }, b: at(0, 0, 0) }),
    "A centre point needs a circular edge",
  ],
  [axis("twoPoints", { a: at(1, 2, 3), b: at(1, 2, 3) }), "The two points coincide"],
  [axis("planes", { a: world("XY"), b: side("top") }), "The two planes are parallel; they do not intersect"],
])("refuses %j", async (step, message) => {
  await expect(base.with(step)).rejects.toThrow(message);
});
