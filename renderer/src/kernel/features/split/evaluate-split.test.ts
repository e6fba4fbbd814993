/*
 * Runs the split step on small modelled bodies and checks volumes, corners, names and errors. One
 * group cuts a block on several planes with many sorts of tool. Another edits the model and
 * expects pieces to hold on to their ids although their order by size changes. The rest covers
 * numbering, equal pieces, a mesh, a free-form face, a fillet at the cut and refusals.
 */
import { describe, expect, it } from "vitest";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { roundPoint } from "#foundation/basics/math/round3.ts";
import { encodeMeshSolidPayload } from "#foundation/formats/mesh-solid/payload.ts";
import { axisAngleMatrix, transformPointBy } from "#foundation/geometry/placement.ts";
import { weldMesh } from "#foundation/geometry/triangles/weld-mesh.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import { drilledPlate, moved, soupMesh } from "#test/support/files/sample-meshes.ts";
import { pointAbove, stepOf, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

const { PI } = Math;
/**
 * Later fields override these defaults, so cases with elements still carry the XY plane, which the
 * evaluation then passes over.
 */
const split = (fields: object) => stepOf("split", "f", { bodyId: "body:a", plane: onXY(), ...fields });
const across = (plane: PrincipalPlane, offset: number) => ({ kind: "plane", plane, offset });
const byPlane = (plane: PrincipalPlane, offset: number) => ({ kind: "plane", plane: across(plane, offset) });
const volumesOf = (model: ShownModel, ...ids: string[]) => ids.map((id) => model.body(id).volume);

const one = (element: object) => ({ elements: [element] });

describe.each(TEST_PLANES)("a block on $name", async (plane) => {
  const on = (u: number, v: number) => ({ plane: plane.ref, center: pointAbove(plane, u, v, 0) });
  const line = { points: { p: [-5, -30], q: [-5, 30] }, curves: { line: { kind: "line", a: "p", b: "q" } } } as const;
  // The block fills 20 × 20 × 10 = 4000. The other solids are there for their faces and edges,
  // which serve as tools.
  const base = await showModel(
    primitiveStep("a", "box", { ...on(0, 0), width: 20, depth: 20, height: 10 }),
    primitiveStep("pin", "cylinder", { ...on(1, 2), radius: 3, height: 1, flip: true }),
    primitiveStep("ball", "sphere", { ...on(1, 2), radius: 6 }),
    primitiveStep("ring", "torus", { ...on(1, 2), radius: 4, radius2: 2 }),
    stepOf("translate", "lift", { bodyIds: ["body:ring"], from: [0, 0, 0], to: plane.frame.normal, copy: false }),
    primitiveStep("cone", "cone", { ...on(1, 2), radius: 6, radius2: 5, height: 1 }),
    primitiveStep("cup", "cone", { ...on(1, 2), radius: 1, radius2: 1.5, height: 1 }),
    primitiveStep("bar", "box", { ...on(0, 0), width: 8, depth: 40, height: 3 }),
    sketchStep("s", circles([-4, 0, 2], [4, 0, 2]), plane.ref),
    sketchStep("l", line, plane.ref),
  );
  const profile = { kind: "sketch", featureId: "s" };
  const face = (id: string, role: string) => ({ kind: "face", face: base.face(id, `${id}:${role}`) });

  // The piece that stays the body is listed first. A single tool gives the outside and then the
  // inside, hence 1200 before 2800 for the plane; elements give the larger first, so the bar's
  // side lists 2800 before 1200. The two circles make one inside body of 80π as a tool but two of
  // 40π as an element.
  it.each<[by: string, fields: object, pieces: number[]]>([
    ["a plane", { plane: face("bar", "top") }, [1200, 2800]],
    ["profiles", { profile }, [4000 - 80 * PI, 80 * PI]],
    ["a cylinder", { surface: face("pin", "side").face }, [4000 - 90 * PI, 90 * PI]],
    ["profile elements", one({ kind: "profile", profile }), [4000 - 80 * PI, 40 * PI, 40 * PI]],
    ["a flat face", one(face("bar", "side:0")), [2800, 1200]],
    ["a whole cylinder", one(face("pin", "side")), [4000 - 90 * PI, 90 * PI]],
    ["a whole sphere", one(face("ball", "surface")), [4000 - (800 * PI) / 3, (800 * PI) / 3]],
    ["a whole torus", one(face("ring", "surface")), [4000 - 32 * PI * PI, 32 * PI * PI]],
    ["a cone up to its tip", one(face("cone", "side")), [4000 - 72 * PI, 72 * PI]],
    ["a widening cone", one(face("cup", "side")), [4000 - (430 * PI) / 3, (430 * PI) / 3]],
    ["an open curve", one({ kind: "curves", featureId: "l", curves: ["line"] }), [3000, 1000]],
    [
      "a round edge",
      one({ kind: "edges", edges: [base.edge("pin", "pin:top", "pin:side")] }),
      [4000 - 90 * PI, 90 * PI],
    ],
  ])("is split by %s", async (_by, fields, pieces) => {
    // Open tool faces run on through the block: the cylinder of height 1 takes 9π × 10 = 90π, the
    // cone goes to its tip at 6 for 36π × 6 / 3 = 72π, and the cup widens to radius 6 at the top.
    // The ball is closed already and loses just the cap that stands out of the block: 288π − 64π /
    // 3 = 800π / 3.
    const { result } = await base.with(split(fields));
    const bodies = result.bodies.filter(({ id, createdBy }) => id === "body:a" || createdBy === "f");
    expect(bodies.map(({ volume }) => volume)).toEqual(near(pieces, 2));
  });
});

const blocks = await showModel(
  blockStep("a", [0, 0, 0], [10, 10, 10]),
  blockStep("b", [20, 0, 0], [30, 10, 20]),
  sketchStep("short", { points: { p: [5, -5], q: [5, 5] }, curves: { line: { kind: "line", a: "p", b: "q" } } }),
);

// With elements, the expected numbers are 10000 plus the rank and 1000 more for the second body,
// while rank 1 of the first body has the bare id f. A plane by itself uses the low numbers 0, 102
// and 103 instead.
it.each<[fields: object, names: Record<string, string>]>([
  [{ plane: onXY(4) }, { f: "a (split)", "f:102": "b (split)" }],
  [
    { plane: onXY(4), keepOriginal: true },
    { "f:0": "a (split 1)", f: "a (split 2)", "f:103": "b (split 1)", "f:102": "b (split 2)" },
  ],
  [{ elements: [byPlane("XY", 4)] }, { f: "a (split 2)", "f:11001": "b (split 2)" }],
  [
    { elements: [byPlane("XY", 4)], keepOriginal: true },
    { "f:10000": "a (split 1)", f: "a (split 2)", "f:11000": "b (split 1)", "f:11001": "b (split 2)" },
  ],
])("numbers the pieces of %j as files hold them", async (fields, names) => {
  const model = await blocks.with(split({ bodyIds: ["body:b", "body:a"], ...fields }));
  expect(model.names()).toEqual({ a: "a", b: "b", ...names });
  expect(model.body("a").volume === blocks.body("a").volume).toBe("keepOriginal" in fields);
  // The last piece belongs to b, whose copy number 1 is added to the key of the cut.
  expect(model.result.bodies.at(-1)?.faces.map(({ key }) => key)).toContain("f:cut:1");
});

// Four pieces of 250 tie on volume, so their centres decide, x before y: (2.5, 7.5) comes before
// (7.5, 2.5).
it("orders equal pieces by their places", async () => {
  const model = await blocks.with(split({ elements: [byPlane("XZ", 5), byPlane("YZ", 5)] }));
  expect(["a", "f", "f:10002", "f:10003"].map((id) => model.body(id).min)).toEqual(
    [
      [0, 0, 0],
      [0, 5, 0],
      [5, 0, 0],
      [5, 5, 0],
    ].map((corner) => near(corner)),
  );
});

/**
 * Cuts at x = 24 below y = 6 and at x = 28 above it. The middle line is drawn from c to b, against
 * the run of the other two, and both ends reach beyond the bar, which is 12 deep.
 */
const zigzag = {
  points: { a: [24, -5], b: [24, 6], c: [28, 6], d: [28, 20] },
  curves: {
    low: { kind: "line", a: "a", b: "b" },
    step: { kind: "line", a: "c", b: "b" },
    high: { kind: "line", a: "c", b: "d" },
  },
} as const;
const from = (x: number) => [x, 0, 0];
const thirds = [byPlane("YZ", 17), byPlane("YZ", 33)];
const post = (id: string, x: number, height: number) =>
  blockStep(id, [x, 0, 0], [x + 5, 12, height], { operation: "join", targetBodyId: "body:a" });
const gap = (id: string, x: number) =>
  blockStep(id, [x, 4, 0], [x + 5, 12, 4], { operation: "cut", targetBodyId: "body:a" });
const bar = (cut: object) =>
  showModel(
    blockStep("a", [0, 0, 0], [50, 12, 4]),
    post("left", 0, 20),
    post("right", 30, 15),
    sketchStep("s", zigzag),
    split(cut),
  );
/**
 * Keeps the left end at x = 0, so a longer bar grows to the right and the cuts stay in place.
 */
const long = (length: number) => ({ width: length, center: [length / 2, 6, 0] });
/** The lowest corner of each piece. */
const corners = (model: ShownModel) =>
  Object.fromEntries(model.result.bodies.map(({ id, min }) => [id.replace("body:", ""), min.map(Math.round)]));

describe("pieces keep their names", () => {
  // The first size upsets the order by volume. The second shrinks the same part without losing a
  // piece: 36 still reaches past the plane at 33.
  it.each<[by: string, cut: object, step: string, sizes: readonly [object, object]]>([
    [
      "a drawn step",
      one({ kind: "curves", featureId: "s", curves: ["low", "step", "high"] }),
      "a",
      [long(99), long(40)],
    ],
    ["two planes", { elements: thirds }, "a", [long(99), long(36)]],
    ["two planes that leave the original", { elements: thirds, keepOriginal: true }, "a", [long(99), long(36)]],
    ["planes both ways", { elements: [byPlane("YZ", 26), byPlane("XZ", 5)] }, "a", [long(99), long(40)]],
    ["a plane through both posts", one(byPlane("XY", 8)), "right", [{ height: 30 }, { height: 10 }]],
  ])("after a cut by %s", async (_by, cut, step, [larger, smaller]) => {
    const model = await bar(cut);
    const before = corners(model);
    // A plain edit has to mix the names up, otherwise the checks below would prove nothing. At 99
    // the right-hand third is 66 × 48 + 264 = 3432, more than the left one with 1776.
    expect(corners(await model.edited(step, larger))).not.toEqual(before);
    const enlarged = await model.followed(step, larger);
    expect(corners(enlarged)).toEqual(before);
    expect(corners(await enlarged.followed(step, smaller))).toEqual(before);
  });

  it("on the tines of a comb, whose walls go on in its back", async () => {
    const cut = split(one(byPlane("XZ", 8)));
    const model = await showModel(blockStep("a", [0, 0, 0], [50, 12, 4]), gap("left", 10), gap("right", 30), cut);
    // The back with the roots of the tines is largest and stays a. Two tips of 240 tie and go by
    // x, and the tip of 160 comes last. At 99 the right tip grows to 1024, yet must keep its id.
    const tines = { a: from(0), f: [15, 8, 0], "f:10002": [35, 8, 0], "f:10003": [0, 8, 0] };
    expect(corners(model)).toEqual(tines);
    expect(corners(await model.followed("a", long(99)))).toEqual(tines);
  });

  it("also when the one that stays the body is gone for a while", async () => {
    const model = await showModel(
      blockStep("a", [0, 0, 0], [50, 12, 4]),
      split({ elements: [byPlane("YZ", 12), byPlane("YZ", 20)] }),
    );
    // The right-hand piece is 30 long and stays a. At 18 it no longer exists, so the left one
    // takes over a while the middle one keeps 10002. Back at 60 all three are as before, so the
    // missing piece was remembered.
    const before = { a: from(20), f: from(0), "f:10002": from(12) };
    expect(corners(model)).toEqual(before);
    const short = await model.followed("a", long(18));
    expect(corners(short)).toEqual({ a: from(0), "f:10002": from(12) });
    expect(corners(await short.followed("a", long(60)))).toEqual(before);
  });

  const disc = { kind: "profile", profile: { kind: "sketch", featureId: "disc" } } as const;
  it.each<[by: string, alone: object, element: object, corner: readonly number[]]>([
    ["plane", { plane: across("YZ", 17) }, byPlane("YZ", 17), from(17)],
    ["profile", { profile: disc.profile }, disc, [20, 1, 0]],
  ])("when a plane joins the %s that cut alone", async (_by, alone, element, corner) => {
    const round = sketchStep("disc", circles([25, 6, 5]));
    const model = await showModel(blockStep("a", [0, 0, 0], [50, 12, 4]), round, split(alone));
    expect(corners(model)).toEqual({ a: from(0), f: corner });
    // By size the piece from 17 to 40 would now come first, and the disc with 314 would come after
    // the end piece with 480. The ids must follow the earlier single cut instead.
    const both = await model.followed("f", { elements: [byPlane("YZ", 40), element] });
    expect(corners(both)).toEqual({ a: from(0), f: corner, "f:10002": from(40) });
  });

  it("when planes come and go", async () => {
    const model = await bar({ elements: thirds });
    expect(corners(model)).toEqual({ a: from(0), f: from(17), "f:10002": from(33) });
    const four = await model.followed("f", { elements: [byPlane("YZ", 45), ...thirds] });
    expect(corners(four)).toEqual({ a: from(0), f: from(17), "f:10002": from(33), "f:10003": from(45) });
    const shifted = await four.followed("f", { elements: [45, 10, 36].map((x) => byPlane("YZ", x)) });
    expect(corners(shifted)).toEqual({ a: from(0), f: from(10), "f:10002": from(36), "f:10003": from(45) });
    const three = await shifted.followed("f", { elements: [10, 36].map((x) => byPlane("YZ", x)) });
    expect(corners(three)).toEqual({ a: from(0), f: from(10), "f:10002": from(36) });
    // Without the plane at 10 the id f has no piece, and it is not given to another one.
    const two = await three.followed("f", one(byPlane("YZ", 36)));
    expect(corners(two)).toEqual({ a: from(0), "f:10002": from(36) });
    expect(corners(await two.followed("a", long(200)))).toEqual(corners(two));
  });
});

it("cuts every body by a face that the split takes from the first", async () => {
  const stepped = await blocks.with(
    blockStep("notch", [0, 0, 4], [5, 10, 10], { operation: "cut", targetBodyId: "body:a" }),
  );
  // The face at z = 10 is picked before the spire is added. It then cuts the spire off a as 2 × 2
  // × 5 = 20 and halves b at 1000. Splitting a changes the very face that b still needs, so both
  // cuts must be made before either body is replaced.
  const plane = { kind: "face", face: stepped.face("a", "a:top") };
  const tall = await stepped.with(
    blockStep("spire", [8, 8, 0], [10, 10, 15], { operation: "join", targetBodyId: "body:a" }),
  );
  const model = await tall.with(split({ bodyIds: ["body:b"], plane }));
  expect(volumesOf(model, "f", "f:102")).toEqual(near([20, 1000]));
});

it("follows a free-form face past its edges", { timeout: 120_000 }, async () => {
  // Symmetric about its middle, which is that of the block: so are the pieces.
  const wave = {
    points: { p: [2, 4], q: [4, 4], r: [6, 6], s: [8, 6], t: [5, 0] },
    curves: {
      wave: { kind: "spline", mode: "control", points: ["p", "q", "r", "s"] },
      left: { kind: "line", a: "t", b: "p" },
      right: { kind: "line", a: "s", b: "t" },
    },
  } as const;
  // The face covers z from 4 to 5 and x from 2 to 8 in a block of 10, so it has to grow on every
  // side to cut.
  const tool = await blocks.with(sketchStep("w", wave, onXY(4)), extrudeStep("e", "w", { distance: 1 }));
  const model = await tool.with(split({ elements: [{ kind: "face", face: tool.face("e", "e:side:0:wave") }] }));
  expect(volumesOf(model, "a", "f")).toEqual(near([500, 500], 1));
  // The spline ends level at y = 6 and so does the surface beyond it, which tops the lower piece.
  // The minimum is taken because either piece may be the lower one.
  expect(Math.min(model.body("a").max[1], model.body("f").max[1])).toBeCloseTo(6, 2);
});

it("keeps a fillet at the cut when the plane moves", async () => {
  const filleted = await (await blocks.with(split({ plane: onXY(4) }))).rounded("f", "f:cut", "a:side:0");
  const higher = await filleted.edited("f", { plane: onXY(8) });
  expect(higher.besideRound("f")).toEqual(["a:side:0", "a:side:1", "a:side:3", "f:cut"]);
});

// A plane flush with the top leaves an empty part. In the second case the plane at 15 cuts b but
// misses a, and one missed body refuses the whole step.
it.each<[object, string]>([
  [{ plane: onXY(10) }, 'The plane does not cut "a"'],
  [{ bodyId: "body:b", bodyIds: ["body:a"], plane: onXY(15) }, 'The plane does not cut "a"'],
  [{ surface: blocks.face("b", "b:top") }, "A curved split element must be a cylindrical face"],
  [{ elements: [byPlane("XY", 10), byPlane("XY", 11)] }, 'The split elements do not cut "a"'],
  [{ elements: [{ kind: "curves", featureId: "short", curves: ["line"] }] }, 'A split element ends inside "a"'],
])("refuses %j", async (fields, message) => {
  await expect(blocks.with(split(fields))).rejects.toThrow(message);
});

it("splits a mesh whose flat faces were rounded off to thousandths", async () => {
  const tilt = { m: axisAngleMatrix([1, 2, 3], 0.7), t: [0, 0, 0] } as const;
  // Rounding after the tilt pushes corners slightly off their planes, so the triangles of one flat
  // face are no longer exactly coplanar.
  const plate = moved(drilledPlate(40, 10, 5), (point) => roundPoint(transformPointBy(tilt, point)));
  const { positions, indices } = weldMesh(soupMesh(plate));
  const data = bytesToBase64(encodeMeshSolidPayload({ positions: Float32Array.from(positions), indices }));
  const mesh = await showModel(stepOf("meshSolid", "a", { data, fileName: "a", triangles: 256, merge: "tolerant" }));
  const parts = volumesOf(await mesh.with(split({ plane: across("YZ", 3) })), "a", "f");
  expect(parts.reduce((sum, volume) => sum + volume)).toBeCloseTo(mesh.body("a").volume, 1);
});

it("refuses to leave a piece that is no solid", async () => {
  const lying = await blocks.with(primitiveStep("ring", "torus", { center: [5, 5, 0], radius: 3, radius2: 1 }));
  const elements = [{ kind: "face", face: lying.face("ring", "ring:surface") }];
  await expect(lying.with(split({ elements }))).rejects.toThrow('Split failed: "a" could not be split');
});

it("refuses an edge that lies in no plane", async () => {
  // The bore leaves the pipe through its round wall, so its rim bends in space: the distance from
  // the plane through the pipe's axis runs from 4 in the middle to √12 ≈ 3.46 at the sides, far
  // beyond the tolerance.
  const pipes = await blocks.with(
    primitiveStep("pipe", "cylinder", { radius: 4, height: 20, center: [5, 5, 0] }),
    primitiveStep("bore", "cylinder", {
      plane: { kind: "plane", plane: "YZ", offset: 5 },
      center: [0, 5, 9],
      radius: 2,
      height: 9,
      operation: "cut",
    }),
  );
  const { key = "", midpoint } = pipes.body("pipe").edges.find(({ curve }) => curve === "other") ?? {};
  const edges = [{ bodyId: "body:pipe", key, signature: { curve: "other", midpoint } }];
  await expect(pipes.with(split({ elements: [{ kind: "edges", edges }] }))).rejects.toThrow(
    "A split edge must lie in a plane",
  );
});
