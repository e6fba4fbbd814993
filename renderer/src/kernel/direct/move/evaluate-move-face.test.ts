/*
 * Checks Move Face on small solids whose change in volume can be worked out by hand. Most cases
 * build a solid, pick a face by a point on it, run the step and compare the growth with a formula.
 * They then look for the face at its shifted place, where it must still carry its old key. Other
 * cases compare a filleted part with a sharp one that was moved first and filleted afterwards, or
 * expect a refusal with the body untouched. The last tests skip the step and call the provider, as
 * other steps do, or go through a whole model.
 */
import { expect, it } from "vitest";

import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { requireDirectEditProvider } from "#kernel/operations/direct-edit-provider.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { roundedOff } from "#test/support/kernel/blend-block.ts";
import {
  blended,
  bored,
  counterbored,
  countersunk,
  drilled,
  editedPart,
  make,
  plate,
  pointed,
  ramp,
  slotted,
  withBoss,
  type EditedPart,
} from "#test/support/kernel/edited-part.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";

const { PI, SQRT1_2 } = Math;
const TOP: Vec3 = [30, 5, 10];
const HOLE: Vec3 = [10, 18, 5];
const tan = (degrees: number) => Math.tan((degrees * PI) / 180);
/**
 * Keys that begin with the id of the step itself. The moves below must leave none, since each face
 * has to keep the name it had.
 */
const newKeys = (part: EditedPart) => part.keys().filter((key) => key.startsWith("z:"));
const blind = () => bored([0, 4], [3, 4], [3, 10], [0, 10]);
/**
 * The hole crosses the whole shaft, so both its rims lie on the curved side and neither is a flat
 * circle.
 */
const shaft = () => make.cut(make.cylinder(10, 40, [0, 0, 0], [1, 0, 0]), make.cylinder(2, 30, [10, 0, -15]));
/** Its top is part of a cylinder of radius 50, highest at x = 20. */
const vault = () =>
  make.cut(
    make.box([40, 30, 20]),
    make.cut(make.box([60, 50, 30], [-10, -10, 0]), make.cylinder(50, 60, [20, -15, -35], [0, 1, 0])),
  );

// Growth is the new volume less the old. Sideways moves of a plain top give 0, because one wall
// gains the wedge that the opposite one loses. The two tops that share a key differ: the outer
// wall is 10 high and gains 30 · 3 · 10 / 2 = 450, the wall at the groove is 5 high and loses 225,
// which leaves 30 · 3 · 2.5 = 225. The boss raised by 2 gains 16π · 2 = 32π, and the slot made 3
// longer loses 6 · 3 · 6 = 108.
it.each<[string, () => TopoDS_Shape, Vec3, vector: Vec3, growth: number]>([
  ["a top along its normal", drilled, TOP, [0, 0, 2], 2 * (1200 - 9 * PI)],
  ["a top sideways", plate, [38, 28, 10], [3, 4, 0], 0],
  ["a top sideways and up", plate, [38, 28, 10], [3, 0, 2], 2400],
  [
    "the second of two tops that share a key",
    () => make.cut(plate(), make.box([10, 30, 5], [10, 0, 5])),
    [39, 5, 10],
    [3, 0, 0],
    30 * 3 * 2.5,
  ],
  ["a hole of two halves", drilled, HOLE, [15, 2, 0], 0],
  ["a hole by less than its radius, and along itself", drilled, HOLE, [1, 0, 3], 0],
  ["a hole up a slope", () => drilled(ramp()), HOLE, [20, 0, 0], -5 * 9 * PI],
  ["a hole along a shaft", shaft, [10, 2, 0], [15, 0, 0], 0],
  ["a blind hole by its wall", blind, HOLE, [15, 0, -1], -9 * PI],
  ["a blind hole by its bottom", blind, [10, 15, 4], [15, 0, 1], 9 * PI],
  ["a countersunk hole by its cone", countersunk, [10, 18, 9], [15, 0, 0], 0],
  ["a counterbore with its hole", counterbored, [10, 19, 9], [15, 0, 0], 0],
  ["a hole that ends in a point", pointed, [10, 17, 6], [15, 5, 0], 0],
  ["the end of a slot", slotted, [9, 15, 7], [-3, 0, 0], -6 * 3 * 6],
  ["a boss by its wall", withBoss, [10, 19, 13], [15, 0, 2], 32 * PI],
  [
    "a boss that stands out over the side",
    () => make.fuse(plate(), make.cylinder(4, 6, [0, 15, 10])),
    [4, 15, 13],
    [2, 0, 0],
    0,
  ],
  ["a boss by its top", withBoss, [10, 15, 16], [15, 0, 0], 0],
  [
    "a boss with fillets",
    () => blended("fillet", make.fuse(plate(), make.cylinder(4, 6, [10, 15, 10])), 1, [10, 19, 10], [10, 19, 16]),
    [10, 19, 13],
    [15, 0, 0],
    0,
  ],
  ["the outside of a tube", () => make.cut(make.cylinder(10, 8), make.cylinder(3, 8)), [0, 10, 4], [2, 0, 0], 0],
  ["a curved top between its walls", vault, [20, 5, 15], [0, 0, 3], 3600],
  ["a curved top down", vault, [20, 5, 15], [0, 0, -3], -3600],
])("moves %s", async (_case, solid, point, vector, growth) => {
  const part = editedPart(solid());
  const face = part.face(...point);
  expect(await part.grow("moveFace", { face, vector })).toBeCloseTo(growth, 2);
  expect(newKeys(part)).toEqual([]);
  // The suffix that tells faces with equal keys apart is left out of the comparison, so only the
  // name proper has to survive.
  expect(stripDuplicateSuffix(part.face(...vecAdd(point, vector)).key)).toBe(stripDuplicateSuffix(face.key));
  expect(part.warnings).toEqual([]);
});

/**
 * A boss of radius 5 from z = 10 to 16 with a hole of radius 2 down its middle. With post(20, 8)
 * the hole ends inside the plate at z = 8; with post(30, -1) it goes right through.
 */
const post = (height: number, z: number) =>
  make.cut(make.fuse(plate(), make.cylinder(5, 6, [10, 15, 10])), make.cylinder(2, height, [10, 15, z]));
/**
 * A round pocket of radius 7 with its floor at z = 6, and two holes of radius 1 through that
 * floor, 4 to either side of the centre.
 */
const recess = () =>
  [-4, 4].reduce(
    (solid, away) => make.cut(solid, make.cylinder(1, 20, [10 + away, 15, -1])),
    make.cut(plate(), make.cylinder(7, 6, [10, 15, 6])),
  );

// The post raised by 2 shows that its hole rises too. The boss gains 25π · 2 = 50π and the hole
// keeps its length of 8, now from z = 10 to 18; had the bottom of the hole stayed behind, the gain
// would be only 21π · 2 = 42π.
it.each<[string, () => TopoDS_Shape, Vec3, hole: Vec3, vector: Vec3, growth: number]>([
  ["a post by its wall", () => post(20, 8), [10, 20, 13], [10, 17, 13], [1, 0, 0], 0],
  ["a post, upwards", () => post(20, 8), [10, 20, 13], [10, 17, 13], [15, 0, 2], 50 * PI],
  ["a post with a hole right through, by its top", () => post(30, -1), [13, 15, 16], [10, 17, 13], [15, 0, 0], 0],
  ["a recess with two holes", recess, [10, 22, 8], [14, 16, 3], [12, 0, 0], 0],
])("takes the holes along in the end of %s", async (_case, solid, point, hole, vector, growth) => {
  const part = editedPart(solid());
  const [face, wall] = [part.face(...point), part.face(...hole)];
  expect(await part.grow("moveFace", { face, vector, withHoles: true })).toBeCloseTo(growth, 2);
  expect(newKeys(part)).toEqual([]);
  const moved = [point, hole].map((place) => stripDuplicateSuffix(part.face(...vecAdd(place, vector)).key));
  expect(moved).toEqual([face, wall].map(({ key }) => stripDuplicateSuffix(key)));
});

it.each([2, -2])("moves a free-form top by %d between its walls", { timeout: 120_000 }, async (rise) => {
  const { oc } = editedPart(plate()).context;
  const curve = interpolatedCurve(
    oc,
    [
      [-10, -10, 10],
      [20, -10, 13],
      [50, -10, 11],
    ],
    [0, 0.5, 1],
    [
      [60, 0, 8],
      [60, 0, -6],
    ],
  );
  if (!curve) throw new Error("No curve");
  // The sheet reaches 10 past the box on every side, so that the cut leaves no sliver at the
  // walls. Everything above it goes, and the curve becomes the top of the box.
  const sheet = prismOf(oc, new oc.BRepBuilderAPI_MakeEdge(curve).Edge(), [0, 50, 0]);
  const part = editedPart(make.cut(make.box([40, 30, 20]), prismOf(oc, sheet, [0, 0, 20])));
  const face = part.face(20, 15, 13);
  // The walls are vertical, so the growth is the footprint of 40 · 30 times the rise, whatever the
  // shape of the top. With 0 digits the check allows an error of just under 0.5.
  expect(await part.grow("moveFace", { face, vector: [0, 0, rise] })).toBeCloseTo(1200 * rise, 0);
  expect(part.face(20, 15, 13 + rise).key).toBe(face.key);
});

it.each<[string, point: Vec3, rounded: readonly Vec3[]]>([
  ["its own edges", TOP, []],
  ["an edge of a neighbour that leans after it", [20, 15, 0], [[40, 10, 10]]],
])("keeps the fillets on %s as a face slides, with their names", async (_case, point, rounded) => {
  const part = editedPart(blended("fillet", plate(), 2, ...rounded));
  const keys = part.keys().map(stripDuplicateSuffix);
  await part.grow("moveFace", { face: part.face(...point), vector: [3, 0, 0] });
  expect(part.keys().map(stripDuplicateSuffix)).toEqual(keys);
  // The yardstick is a sharp plate that makes the same slide and gets its fillets only afterwards.
  // Equal volumes mean that the fillets were rebuilt on the leaning walls with their radius of 2.
  const wanted = editedPart(plate());
  await wanted.grow("moveFace", { face: wanted.face(...point), vector: [3, 0, 0] });
  const { volumeOf } = part.context;
  expect(volumeOf(part.body.shape)).toBeCloseTo(volumeOf(blended("fillet", wanted.body.shape, 2, ...rounded)), 4);
});

it("keeps sharp edges sharp as a top turns beside fillets that meet at its corners", async () => {
  // All three points lie in the plane y = 0, which holds the hinge. The turn leaves them on their
  // edges, so the same points can pick the edges to fillet on the turned plate.
  const front: readonly Vec3[] = [
    [20, 0, 10],
    [0, 0, 5],
    [40, 0, 5],
  ];
  const rotation = { point: [0, 0, 10], axis: [1, 0, 0], angle: 5 };
  const [part, wanted] = [editedPart(blended("fillet", plate(), 2, ...front)), editedPart(plate())];
  for (const { grow, face } of [part, wanted]) {
    // oxlint-disable-next-line no-await-in-loop -- both use one library
    await grow("moveFace", { face: face(20, 15, 10), vector: [0, 0, 0], rotation });
  }
  const { volumeOf } = part.context;
  expect(volumeOf(part.body.shape)).toBeCloseTo(volumeOf(blended("fillet", wanted.body.shape, 2, ...front)), 4);
});

it("moves a fillet with the edge under it", async () => {
  const part = editedPart(blended("fillet", plate(), 2, [20, 0, 10]));
  // The middle of the fillet: 45° round an arc of radius 2 whose centre is at y = 2, z = 8.
  const face = part.face(20, 2 - 2 * SQRT1_2, 8 + 2 * SQRT1_2);
  const growth = await part.grow("moveFace", { face, vector: [0, 0, 3] });
  // Lifting the front edge by 3 tilts the top about its back edge, which adds a triangle of 30 · 3
  // / 2 = 45 to the section. The corner between wall and top closes from 90° to about 84.3°. A
  // fillet of radius r in a corner c takes away r² · (1 / tan(c / 2) - (π - c) / 2), so the loss
  // goes from about 0.858 to 1.079. The difference counts over the length of 40.
  const corner = Math.atan2(30, 3);
  const roundedNow = 4 * (1 / Math.tan(corner / 2) - (PI - corner) / 2);
  expect(growth).toBeCloseTo(40 * (45 - roundedNow + roundedOff(2)), 4);
  expect(part.keys()).toContain(face.key);
});

// Under a tilted plane the volume is the area times the height at its centroid. The hole sits at y
// = 15 like the middle of the plate, so the centroid stays there, 15 from the hinge at y = 0, and
// rises by 15 · tan(angle). In the second case only the part of the axis in the face counts, [-1,
// 0, 0], which turns the other way: 5 - 15 · tan(10°) is about 2.36.
it.each<[string, vector: Vec3, axis: Vec3, angle: number, growth: number]>([
  ["up", [0, 0, 0], [1, 0, 0], 10, (1200 - 9 * PI) * 15 * tan(10)],
  ["down, after a move", [0, 0, 5], [-1, 0, 4], 10, (1200 - 9 * PI) * (5 - 15 * tan(10))],
  ["as far as it goes", [0, 0, 0], [1, 0, 0], 80, (1200 - 9 * PI) * 15 * tan(80)],
])("turns a top with a hole %s", async (_case, vector, axis, angle, growth) => {
  const part = editedPart(drilled());
  const rotation = { point: [0, 0, 10], axis, angle };
  expect(await part.grow("moveFace", { face: part.face(...TOP), vector, rotation })).toBeCloseTo(growth, 2);
});

// Each case reaches a different check. In the last one the top sinks by y · tan(6°), which is
// about 2.31 at y = 22. That puts it at z = 7.69 there, below the end of the blind hole at z = 8,
// so the two faces cross.
it.each<[string, () => TopoDS_Shape, Vec3, object]>([
  ["The move must be a vector of three numbers", plate, TOP, { vector: [1, 2] }],
  ["Sliding a face needs straight edges with planar neighbours", drilled, TOP, { vector: [1, 0, 0] }],
  ["The move goes past the far side of a neighbouring face; move less", ramp, [0, 5, 5], { vector: [0, 0, 200] }],
  [
    "Only a full round face (all the way round) moves this way",
    () => make.cut(plate(), make.cylinder(3, 40, [0, 15, -1])),
    [3, 15, 5],
    { vector: [0, 3, 0] },
  ],
  [
    "Only a full round face with circular ends (a hole, a boss) moves this way",
    () => make.fuse(withBoss(), make.box([20, 2, 4], [10, 14, 10])),
    [10, 19, 13],
    { vector: [0, 5, 0] },
  ],
  [
    "This round feature is not one chain of round faces; move its faces one by one",
    () => make.fuse(withBoss(), make.cylinder(1, 6, [11, 15, 16])),
    [10, 19, 13],
    { vector: [5, 0, 0] },
  ],
  ["A face turns by at most 80°", plate, TOP, { rotation: { point: TOP, axis: [1, 0, 0], angle: 80.5 } }],
  ["The rotation axis must lie in the face", plate, TOP, { rotation: { point: TOP, axis: [0, 0, 1], angle: 5 } }],
  [
    "The move gives an invalid body (faces would cross)",
    () => make.cut(plate(), make.cylinder(2, 8, [20, 20, 0])),
    TOP,
    { rotation: { point: [0, 0, 10], axis: [1, 0, 0], angle: -6 } },
  ],
])('answers "%s", and leaves the body', async (message, solid, point, fields) => {
  const part = editedPart(solid());
  const { shape } = part.body;
  // The fields come last, so that a case can replace the zero vector with its own.
  const step = { face: part.face(...point), vector: [0, 0, 0], ...fields };
  await expect(part.grow("moveFace", step)).rejects.toThrow(message);
  // The very same shape object, not merely an equal one: a refused step must not hand the body a
  // new shape.
  expect(part.body.shape).toBe(shape);
});

/**
 * Calls the provider's move directly and returns the change in volume. The rotate step takes
 * radians, whereas the rotation of the Move Face step is given in degrees.
 */
async function turn(solid: TopoDS_Shape, points: readonly Vec3[], point: Vec3, axis: Vec3, degrees: number) {
  const { context, state, body, face } = editedPart(solid);
  const before = context.volumeOf(body.shape);
  const steps = [{ kind: "rotate", point, axis, angle: (degrees * PI) / 180 }] as const;
  const faces = points.map((at) => face(...at));
  await requireDirectEditProvider(context).moveFaces(context, state, body, faces, steps, "z");
  return context.volumeOf(body.shape) - before;
}

it("turns faces for other steps", async () => {
  // The axis runs through the origin, 10 below the top, so the top shifts as well as tilts. The
  // turned plane keeps its distance of 10 from the axis and lies at z = 10 / cos(10°) + y ·
  // tan(10°); at the centroid, y = 15, less the old height of 10, that is the bracket below.
  expect(await turn(plate(), [TOP], [0, 0, 0], [1, 0, 0], 10)).toBeCloseTo(
    1200 * (15 * tan(10) + 10 / Math.cos(PI / 18) - 10),
    4,
  );
  // Both halves of the wall are named, yet the hole must turn once. Leaning by 30° about its
  // middle, it cuts the plate over a length of 10 / cos(30°) instead of 10.
  expect(await turn(drilled(), [HOLE, [10, 12, 5]], [10, 15, 5], [1, 0, 0], 30)).toBeCloseTo(
    90 * PI * (1 - 1 / Math.cos(PI / 6)),
    3,
  );
  // The bottom is listed before the wall on purpose: the order in which a caller names the faces
  // must not matter.
  expect(await turn(blind(), [[10, 15, 4], HOLE], [20, 15, 0], [0, 0, 1], 180)).toBeCloseTo(0, 5);
  await expect(turn(plate(), [TOP], TOP, [1, 0, 0], 180)).rejects.toThrow("The face would be turned over");
  await expect(turn(plate(), [TOP], TOP, [1, 0, 0], 100)).rejects.toThrow("at most 80° (this one by 100°)");
});

it("leaves a fluted knob sound, for when the step is taken back", async () => {
  const knob = await showModel(partStep("knob"));
  // The move is expected to fail. The shift that follows starts from the same knob and shows that
  // the failed attempt left its shape whole.
  await knob.failure(stepOf("moveFace", "tried", { face: knob.face("p", "p:chamfer#1"), vector: [0.5, 0, -1] }));
  const place = { bodyId: "body:p", dx: 0, dy: 0, dz: 1, rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], copy: false };
  expect((await knob.with(stepOf("transform", "moved", place))).body("p").valid).toBe(true);
});
