/*
 * Runs the offset-face step on small solids and compares the change in volume with a number worked
 * out by hand. The builders at the top make the solids, and the formulas beside them give the
 * volumes that fillets, chamfers and cones add or take. A test wraps a solid in a part, picks
 * faces by a point that lies on them, and has the part grow by one step. A positive distance adds
 * material, so it narrows a hole and thickens a boss; a negative one does the reverse. Further
 * tests look at warnings, refusals, the keys that faces keep, and the shape that was there before
 * the step.
 */
import { expect, it, onTestFinished, vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import { evaluateFeature } from "#kernel/rebuild/evaluate-feature.ts";
import { roundedOff } from "#test/support/kernel/blend-block.ts";
import {
  blended,
  bored,
  countersunk,
  drilled,
  editedPart,
  make,
  plate,
  pointed,
  ramp,
  slot,
  slotted,
  withBoss,
  type EditedPart,
} from "#test/support/kernel/edited-part.ts";
import { sharedFullLibrary } from "#test/support/kernel/full-library-thread.ts";
import { GrowingModel, stepOf } from "#test/support/kernel/growing-model.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const { PI, SQRT2 } = Math;
const TOP: Vec3 = [30, 5, 10];
const HOLE: Vec3 = [10, 18, 5];
/**
 * Halfway round the fillet of radius 4, whose axis stands at x = y = 4: the point lies 4 from it
 * at 45°, so x = y = 4 - 2.83 = 1.17.
 */
const CORNER: Vec3 = [4 - Math.SQRT1_2 * 4, 4 - Math.SQRT1_2 * 4, 5];
const roundedPlate = () => blended("fillet", plate(), 4, [0, 0, 5]);
/** What a fillet takes off the rim of a knob of radius 8. */
const roundedRim = (size: number) => 2 * PI * (8 - ((10 - 3 * PI) / (12 - 3 * PI)) * size) * roundedOff(size);
/** With a round floor of radius 2 and a window of 4 × 5. */
const cup = () => {
  const sharp = make.cut(make.cylinder(12, 20), make.cylinder(9, 18, [0, 0, 2]));
  return make.cut(blended("fillet", sharp, 2, [0, 9, 2]), make.box([4, 12, 5], [-2, 0, 10]));
};
/**
 * Volume of the cavity, 18 high, for an inner radius. Off the full cylinder come the ring that the
 * floor fillet fills (its section times the path of that section's centroid) and the strip from x
 * = -2 to 2 that the window, 5 high, opens anyway. Moving the wall from 9 to 8 therefore adds
 * insideCup(9) - insideCup(8).
 */
const insideCup = (radius: number) =>
  18 * PI * radius ** 2 -
  2 * PI * (radius - ((10 - 3 * PI) / (12 - 3 * PI)) * 2) * roundedOff(2) -
  5 * (2 * Math.sqrt(radius ** 2 - 4) + radius ** 2 * Math.asin(2 / radius));
/** A cone of 45° from its tip to the radius. */
const cone = (radius: number) => (PI * radius ** 3) / 3;
/** 40 long; its top is 4 wide between the chamfers. */
const bevelledBar = () => blended("chamfer", make.box([40, 10, 10], [-20, -5, 0]), 3, [0, -5, 10], [0, 5, 10]);
/** The same size; its top is 2 wide between the fillets. */
const roundedBar = () =>
  blended("fillet", make.box([40, 10, 10], [-20, -5, 0]), 4, [0, -5, 10], [0, 5, 10], [0, -5, 0], [0, 5, 0]);
/** A cut through the upper half of a fillet of radius 2. */
const upperHalf = 2 - Math.sqrt(3) / 2 - PI / 3;
/** With a rounded rim; the other upright edges have a radius of 2. */
const pocketWithCorner = (radius: number) => {
  // The upright edges are rounded before the rim, so that the rim's fillet of radius 1 runs on
  // round them. With a radius of 2 the four uprights are alike.
  const one = blended("fillet", make.cut(plate(), make.box([20, 14, 7], [10, 8, 3])), radius, [10, 8, 6]);
  return blended("fillet", blended("fillet", one, 2, [30, 8, 6], [10, 22, 6], [30, 22, 6]), 1, [20, 8, 10]);
};
const roundedPocket = () => blended("fillet", make.cut(plate(), make.box([20, 14, 7], [10, 8, 3])), 2);
/** The plate with a step of 15 × 30 on it, 8 high. */
const stepped = () => make.fuse(plate(), make.box([15, 30, 18]));
/** Runs along the plate, 14 wide and 7 deep, between rounded rims. */
const channel = () =>
  blended("fillet", make.cut(plate(), make.box([40, 14, 7], [0, 8, 3])), 2, [20, 8, 10], [20, 22, 10]);
/** What a chamfer of 45° takes off the rim of a hole of radius 3. */
const ring = (size: number) => PI * (3 * size ** 2 + size ** 3 / 3);
const chamferedHole = () => blended("chamfer", make.cut(plate(), make.cylinder(3, 12, [10, 15, -1])), 1, [13, 15, 10]);
/**
 * The far end of a round end of radius 3 about x = 12. The flat sides run 16 mm from there to x =
 * 28, and the other end reaches x = 31.
 */
const SLOT_END: Vec3 = [9, 15, 7];
/** A slope with 15 pegs of radius 1 that stand 1 out of it. */
const peggedRamp = () =>
  Array.from({ length: 15 }, (_, index) => {
    // Five columns from x = 8 to 32 and three rows at y = 5, 15 and 25.
    const [x, y] = [8 + 6 * (index % 5), 5 + 10 * Math.floor(index / 5)];
    // Unit normal of the slope z = 10 + x / 4, so the pegs stand square on it. They start one unit
    // beneath the surface, which leaves 1 of their 2 mm outside. Raising the slope by 3 adds
    // nothing above the pegs, hence 3 times the area without their 15 discs.
    const axis: Vec3 = [-1 / Math.sqrt(17), 0, 4 / Math.sqrt(17)];
    return make.cylinder(1, 2, [x - axis[0], y, 10 + x / 4 - axis[2]], axis);
  }).reduce((solid, peg) => make.fuse(solid, peg), ramp());
/** With a rib of 2 × 4 behind a higher boss of radius 4. */
const ribbed = () =>
  make.fuse(make.fuse(plate(), make.cylinder(4, 6, [10, 15, 10])), make.box([2, 13, 4], [9, 15, 10]));
/** The part of the rib's section that lies in the boss. */
const inRib = (radius: number) => Math.sqrt(radius ** 2 - 1) + radius ** 2 * Math.asin(1 / radius);
/** 20 wide at the back and 40 at the front, 20 deep. */
const wedge = () =>
  make.prism(
    [
      [0, 0],
      [40, 0],
      [30, 20],
      [10, 20],
    ],
    10,
  );

/** A block of 20 × 14 with a rounded foot. Its top is 10 above the plate, and 8 above a step at its right half. */
const betweenLevels = () => {
  // The plate's surface is at 0 and the step's at 2, so the fillets of radius 1 end at heights 1
  // and 3. A top lowered by 9.5 from 10 stops at 0.5: within the fillet on the left, and already
  // sunk into the step on the right.
  const levels = make.fuse(make.box([40, 30, 10], [-20, -15, -10]), make.box([20, 30, 2], [0, -15, 0]));
  const block = make.fuse(levels, make.box([20, 14, 10], [-10, -7, 0]));
  return blended("fillet", block, 1, [-5, -7, 0], [-5, 7, 0], [-10, 0, 0], [5, -7, 2], [5, 7, 2], [10, 0, 2]);
};

// Growth is in cubic millimetres. The drilled top gives 2 * (1200 - 9π) = 2343.5. Where neighbours
// slant, the mean section counts: the front of the wedge goes from 40 to 45 wide, so 10 * 5 *
// 42.5. A hole through the slope is 12.5 deep on average. Below the countersink, a radius of 3
// instead of 2 also eats 1 mm up into the cone, which is why the depths are 9 and 8 and the two
// cones are set off against each other.
it.each<[string, () => TopoDS_Shape, readonly Vec3[], distance: number, growth: number]>([
  ["a top with a hole in it", drilled, [TOP], 2, 2 * (1200 - 9 * PI)],
  ["that top inwards, by next to nothing", drilled, [TOP], -0.02, -0.02 * (1200 - 9 * PI)],
  [
    "a side under a chamfer, by less than that is wide",
    () => blended("chamfer", plate(), 1.5, [20, 0, 10], [20, 30, 10], [0, 15, 10], [40, 15, 10]),
    [[20, 30, 4]],
    -1,
    1 / 3 - 360,
  ],
  ["a face between slanted neighbours", wedge, [[20, 0, 5]], 5, 10 * 5 * 42.5],
  ["two faces that meet, with the corner between them", plate, [TOP, [40, 5, 5]], 2, 42 * 30 * 12 - 12_000],
  ["a hole, picked by one of its halves", drilled, [HOLE], -1, -10 * PI * 7],
  ["a hole, picked by both", drilled, [HOLE, [10, 12, 5]], 1, 10 * PI * 5],
  [
    "a boss and its top",
    withBoss,
    [
      [10, 19, 13],
      [10, 15, 16],
    ],
    1,
    PI * (25 * 7 - 16 * 6),
  ],
  ["a boss with a rib that is lower", ribbed, [[10, 11, 13]], -1, 6 * PI * (9 - 16) + 4 * (inRib(4) - inRib(3))],
  ["a hole through a slope, wider", () => drilled(ramp()), [HOLE], -1, -12.5 * PI * 7],
  ["a hole through a slope, narrower", () => drilled(ramp()), [HOLE], 1, 12.5 * PI * 5],
  ["a hole below a countersink", countersunk, [[10, 17, 4]], -1, -(PI * (9 * 9 - 4 * 8) - cone(3) + cone(2))],
  ["the inside of a cup with a window and a round floor", cup, [[0, -9, 10]], 1, insideCup(9) - insideCup(8)],
  ["a hole that ends in a point", pointed, [[10, 17, 6]], 1, PI * (4 * 6 - 7) + cone(2) - cone(1)],
  [
    "a countersink down to its tip",
    () => bored([0, 4], [6, 10], [0, 10]),
    [[10, 18, 7]],
    -1,
    cone(6) - cone(6 + SQRT2),
  ],
  ["that countersink, narrower", () => bored([0, 4], [6, 10], [0, 10]), [[10, 18, 7]], 1, cone(6) - cone(6 - SQRT2)],
  ["the chamfer of a hole", chamferedHole, [[13.5, 15, 9.5]], 0.3, ring(1) - ring(1 - 0.3 * SQRT2)],
  ["a top with all edges rounded", () => blended("fillet", plate(), 2), [TOP], 3, 3 * (1200 - 4 * roundedOff(2))],
  [
    "a top with a small fillet round larger ones",
    () =>
      blended("fillet", blended("fillet", plate(), 5, [0, 0, 5], [40, 0, 5], [0, 30, 5], [40, 30, 5]), 1, [20, 0, 10]),
    [TOP],
    -3,
    -3 * (1200 - 4 * roundedOff(5)),
  ],
  ["a top with a pocket in it and all edges rounded", roundedPocket, [[5, 15, 10]], 3, 3 * (1200 - 280)],
  ["a wall of that pocket", roundedPocket, [[30, 15, 6]], -2, -2 * 14 * 7],
  [
    "the wall of a slot with a small fillet round the larger ones at its ends",
    () => {
      // The four upright edges at the open ends of the slot, at x = 0 and 40. They get their
      // radius of 3 first, and the rims of radius 1 then follow them.
      const ends = [0, 40].flatMap((x) => [8, 22].map((y): Vec3 => [x, y, 6]));
      const rounded = blended("fillet", make.cut(plate(), make.box([40, 14, 7], [0, 8, 3])), 3, ...ends);
      return blended("fillet", rounded, 1, [20, 8, 10], [20, 22, 10]);
    },
    [[20, 8, 6]],
    2,
    2 * (280 - 2 * roundedOff(1)),
  ],
  [
    "the top of a step with all edges rounded",
    () => blended("fillet", stepped(), 2),
    [[5, 15, 18]],
    -1,
    4 * roundedOff(2) - 450,
  ],
  [
    "a top with a fillet that meets another in a crease",
    () => blended("fillet", plate(), 2, [40, 30, 5], [20, 30, 10]),
    [TOP],
    3,
    3 * (1200 - roundedOff(2)),
  ],
  [
    "the top of a block on a plate, with fillets all round its front",
    () => {
      // Rounds the foot, the upper edge and both uprights of the front. Lowering the top by 1
      // takes 20 * 14 = 280, less what the two uprights lack at their corners.
      const block = make.fuse(plate(), make.box([20, 14, 8], [10, 8, 10]));
      return blended("fillet", block, 2, [20, 8, 10], [20, 8, 18], [10, 8, 14], [30, 8, 14]);
    },
    [[20, 15, 18]],
    -1,
    2 * roundedOff(2) - 280,
  ],
  [
    "the top of a step into the fillet at its foot",
    () => blended("fillet", make.fuse(plate(), make.box([15, 30, 20])), 2, [15, 15, 10]),
    [[5, 15, 20]],
    -9,
    -9 * 450 - 30 * upperHalf,
  ],
  ["the floor of a channel up into its rounded rims", channel, [[20, 15, 3]], 6, 6 * 560 + 80 * upperHalf],
  ["that floor until the channel is filled", channel, [[20, 15, 3]], 7, 7 * 560 + 80 * roundedOff(2)],
  [
    "a top beneath a boss with a rounded foot, inwards",
    () => blended("fillet", make.fuse(plate(), make.cylinder(4, 16, [10, 15, 16], [0, 0, -1])), 2, [10, 19, 10]),
    [TOP],
    -2,
    -2 * (1200 - 16 * PI),
  ],
  [
    "the rounded top of a knob",
    () => blended("fillet", make.cylinder(8, 10), 2, [0, 8, 10]),
    [[0, 0, 10]],
    4,
    256 * PI,
  ],
  ["the end of a slot, which gets longer", slotted, [SLOT_END], -2, -6 * 2 * 6],
  ["both ends of a slot, which gets shorter", slotted, [SLOT_END, [31, 15, 7]], 4, 6 * 8 * 6],
  [
    "the end of a slot with a round floor",
    () => blended("fillet", slotted(), 1, [20, 12, 4]),
    [SLOT_END],
    -2,
    -2 * (6 * 6 - 2 * roundedOff(1)),
  ],
  ["the end of a bar, which gets longer", () => slot(5, 0), [[9, 15, 2]], 4, 5 * 4 * 6],
  ["a rounded corner, which gets a larger radius", roundedPlate, [CORNER], 2, 10 * (roundedOff(4) - roundedOff(6))],
  [
    "a rounded corner and a hole beside it",
    () => drilled(roundedPlate()),
    [CORNER, HOLE],
    -1,
    10 * (roundedOff(4) - roundedOff(3) - 7 * PI),
  ],
  ["a slope beyond its pegs", peggedRamp, [[2, 2, 10.5]], 3, 3 * (300 * Math.sqrt(17) - 15 * PI)],
  ["a side together with the fillet that it ends in", roundedPlate, [CORNER, [20, 0, 5]], 1, 400],
  [
    "the rounded rim of a knob",
    () => blended("fillet", make.cylinder(8, 10), 2, [0, 8, 10]),
    [[0, 6 + SQRT2, 8 + SQRT2]],
    0.5,
    roundedRim(2) - roundedRim(2.5),
  ],
])("offsets %s", async (_case, solid, points, distance, growth) => {
  const part = editedPart(solid());
  const faces = points.map((point) => part.face(...point));
  const before = part.body.faces.length;
  expect(await part.grow("offsetFace", { faces, distance })).toBeCloseTo(growth, 3);
  expect(part.keys().filter((key) => key.startsWith("z:"))).toEqual([]);
  // Fewer faces are fine, as a filled channel loses its floor and walls; a leftover sliver or a
  // split face would raise the count.
  expect(part.body.faces.length).toBeLessThanOrEqual(before);
});

// The growth shows what became of the neighbours. Chamfers of 45° narrow the bar's top from 4 to 2
// over the first millimetre: 40 * 3 = 120. After 2 mm they meet, so asking for 3 still gives 40 *
// 4 * 2 / 2 = 160, with a warning. In the other cases that warn, the face moves straight without
// its neighbours: 7 mm on a disc of radius 5 is 175π, and 0.5 mm on the 28 × 28 left flat beside
// the step is 392.
it.each<[string, () => TopoDS_Shape, distance: number, growth: number, warnings: readonly RegExp[]]>([
  ["short of where its chamfers meet", bevelledBar, 1, 120, []],
  ["past that", bevelledBar, 3, 160, [/^Nothing is left/u]],
  [
    "past the tip of a cone",
    () => blended("chamfer", make.cylinder(8, 10), 3, [0, 8, 10]),
    7,
    175 * PI,
    [/^The neigh/u],
  ],
  ["so far in that its fillets have no room", roundedBar, -3, -240, [/^The neigh/u]],
  [
    "beside a step whose rounded foot ends in its fillets",
    () => blended("fillet", make.fuse(make.box([40, 30, 10], [-20, -15, 0]), make.box([10, 30, 18], [-20, -15, 0])), 1),
    -0.5,
    -0.5 * 28 * 28,
    [/^The neigh/u],
  ],
  ["past fillets at two levels", betweenLevels, -9.5, -9.5 * 280, [/^The face was moved past a fillet/u]],
])("offsets a top %s", async (_case, solid, distance, growth, warnings) => {
  const part = editedPart(solid());
  expect(await part.grow("offsetFace", { faces: [part.face(0, 0, 10)], distance })).toBeCloseTo(growth, 6);
  // Compares number and order too, so an empty list demands that no warning was given.
  expect(part.warnings).toEqual(warnings.map((warning) => expect.stringMatching(warning)));
});

it("raises a top with a rounded pocket also on a machine that takes ten seconds for each search", async () => {
  const run = sharedFullLibrary.run.bind(sharedFullLibrary);
  // A search that is granted 10 seconds or less, or is called without a limit, fails as if it had
  // run out of time. One that is granted more runs without a limit, so the speed of the real
  // machine doesn't matter.
  const slowRun: typeof run = (name, input, limitMs = 0) =>
    limitMs > 10_000 ? run(name, input) : Promise.reject(new Error("stopped"));
  const search = vi.spyOn(sharedFullLibrary, "run").mockImplementation(slowRun);
  // The library is shared between tests, so the spy has to go even when an expectation fails.
  onTestFinished(() => search.mockRestore());
  const part = editedPart(roundedPocket());
  // With 30 seconds left, the step has to grant the search that it needs more than 10 of them.
  vi.spyOn(part.context.clock, "timeLeftMs", "get").mockReturnValue(30_000);
  expect(await part.grow("offsetFace", { faces: [part.face(5, 15, 10)], distance: 3 })).toBeCloseTo(3 * 920, 3);
});

it("leaves fillets behind, and says so, that would go on along a sharp rim", async () => {
  // A disc of radius 10 with a flat at y = -5, which meets the round wall at x = ±√(100 - 25). The
  // flat's upper edge and its two uprights are rounded, while the curved rim stays sharp. The
  // expected growth is thus the flat top's own area times 2.
  const flattened = make.cut(make.cylinder(10, 10), make.box([40, 20, 40], [-20, -25, -20]));
  const corner = Math.sqrt(75);
  const part = editedPart(blended("fillet", flattened, 1, [0, -5, 10], [-corner, -5, 5], [corner, -5, 5]));
  const top = part.face(0, 2, 10);
  expect(await part.grow("offsetFace", { faces: [top], distance: 2 })).toBeCloseTo(2 * top.signature.area, 3);
  expect(part.warnings).toEqual([expect.stringMatching(/^The neigh/u)]);
});

it("pulls out the flat of a leaning post with a rounded foot, and pushes it in again", async () => {
  // The post leans by 15° and is centred on the origin; the box removes what lies beyond x = 0,
  // which leaves a flat that is oblique to the axis.
  const [sin, cos] = [Math.sin(PI / 12), Math.cos(PI / 12)];
  const post = make.cut(
    make.cylinder(8, 14, [-7 * sin, 0, -7 * cos], [sin, 0, cos]),
    make.box([40, 40, 40], [0, -20, -20]),
  );
  // The picked point is on the lower rim: 7 back along the axis, then 8 across it.
  const flattened = () => editedPart(blended("fillet", post, 2, [-7 * sin - 8 * cos, 0, 8 * sin - 7 * cos]));
  const [atOnce, there] = [flattened(), flattened()];
  // No volume is worked out here. Going in by 0.5 at once must equal going out by 0.5 and then in
  // by 1, which fails if the first move spoils the foot's fillet for the second.
  const less = await atOnce.grow("offsetFace", { faces: [atOnce.face(0, 0, 0)], distance: -0.5 });
  const more = await there.grow("offsetFace", { faces: [there.face(0, 0, 0)], distance: 0.5 });
  expect(more + (await there.grow("offsetFace", { faces: [there.face(0.5, 0, 0)], distance: -1 }))).toBeCloseTo(
    less,
    3,
  );
});

it("opens a blind hole that a slanted face sinks into", async () => {
  // The hole rises from below to z = 11, under a slope that is 15 high there. Moving the slope by
  // 6 along its normal lowers it by 6 * √17 / 4 = 6.2, to 8.8, so the end of the hole disappears.
  // Its key must go with it, and the plate's underside keeps the plain one.
  const part = editedPart(make.cut(ramp(), make.cylinder(2, 11, [20, 15, 0])));
  await part.grow("offsetFace", { faces: [part.face(20, 5, 15)], distance: -6 });
  expect(part.keys().filter((key) => key.startsWith("bottom"))).toEqual(["bottom"]);
});

it("leaves its name to a ring that is offset between its neighbours", async () => {
  const knob = blended("fillet", make.cylinder(8, 10), 2, [0, 8, 10]);
  const part = editedPart(make.cut(knob, make.box([20, 20, 5], [-10, -10, 9])));
  // A point on the ring's section, whose centre is 6 from the axis at height 8. At 0.2 radians it
  // stays below the cut at z = 9 for both radii: 8.4 for 2 and 8.6 for 3.
  const ringAt = (radius: number) => part.face(0, 6 + radius * Math.cos(0.2), 8 + radius * Math.sin(0.2));
  await part.grow("offsetFace", { faces: [ringAt(2)], distance: 1 });
  expect(ringAt(3).key).toMatch(/^round/u);
});

it("moves just the one of several faces that share a key", async () => {
  // The groove leaves three faces that look up: a strip of 10 × 30, its own floor, and the 20 × 30
  // that is picked. Growth of 600 proves that just the last one moved, and it keeps its counter.
  const part = editedPart(make.cut(plate(), make.box([10, 30, 5], [10, 0, 5])));
  expect(await part.grow("offsetFace", { faces: [part.face(...TOP)], distance: 1 })).toBeCloseTo(600, 6);
  expect(part.face(30, 5, 11).key).toBe("top#3");
});

// Here the number is the size wanted, not a distance. The hole goes from radius 3 to 2: 10π * (9 -
// 4) = 50π. The boss goes from radius 4 to 3 over a height of 6: -42π. The plate goes from 10 to 6
// or 14 thick: 1200 * 4 either way.
it.each<[string, () => TopoDS_Shape, Vec3, mode: string, size: number, growth: number]>([
  ["a hole its radius", drilled, HOLE, "radius", 2, 50 * PI],
  ["a boss its diameter", withBoss, [10, 19, 13], "diameter", 6, -42 * PI],
  ["a rounded corner its radius", roundedPlate, CORNER, "radius", 6, -10 * (roundedOff(6) - roundedOff(4))],
  ["a plate a smaller total", plate, TOP, "total", 6, -4800],
  ["a plate a larger total", plate, TOP, "total", 14, 4800],
])("gives %s, and then leaves it alone", async (_case, solid, point, mode, distance, growth) => {
  const part = editedPart(solid());
  const step = { faces: [part.face(...point)], mode, distance, opposite: part.face(30, 5, 0) };
  expect(await part.grow("offsetFace", step)).toBeCloseTo(growth, 5);
  const { shape } = part.body;
  // The same step again finds the size already reached. Comparing the object itself, not its
  // volume, shows that the body wasn't rebuilt.
  await part.grow("offsetFace", step);
  expect(part.body.shape).toBe(shape);
});

// A positive distance pushes the end into the slot, where 16 mm of flat side is all it can use up.
// Its radius is tied to the distance between those sides.
it.each<[solid: () => TopoDS_Shape, fields: object, message: string]>([
  [slotted, { distance: 18 }, "can't move back by 18 mm: its flat sides are 16 mm long"],
  [slotted, { mode: "radius", distance: 5 }, "as wide as its flat sides are apart"],
])("refuses to give the end of a slot steps beside it: %#", async (solid, fields, message) => {
  const part = editedPart(solid());
  await expect(part.grow("offsetFace", { faces: [part.face(...SLOT_END)], ...fields })).rejects.toThrow(message);
});

it("gives one of three fillets that meet at sharp corners another radius", async () => {
  const part = editedPart(blended("fillet", plate(), 2, [20, 0, 10], [0, 0, 5], [40, 0, 5]));
  const keys = part.keys();
  const fillet = part.face(20, 2 - SQRT2, 8 + SQRT2);
  const growth = await part.grow("offsetFace", { faces: [fillet], mode: "radius", distance: 3 });
  // Bounds instead of an exact value: the ends of the fillet run into the two uprights, so the
  // change applies to somewhat less than the full 40 mm.
  expect(growth).toBeLessThan(-35 * (roundedOff(3) - roundedOff(2)));
  expect(growth).toBeGreaterThan(-40 * (roundedOff(3) - roundedOff(2)));
  expect(part.keys()).toEqual(keys);
});

it("gives an upright edge of a pocket another radius under its rounded rim", async () => {
  const part = editedPart(pocketWithCorner(2));
  // The reference is the same pocket built with a radius of 4 from the start, so the rim has to
  // come out as if it had been rounded last.
  const wanted = part.context.volumeOf(pocketWithCorner(4)) - part.context.volumeOf(pocketWithCorner(2));
  const upright = part.face(12 - SQRT2, 10 - SQRT2, 6);
  expect(await part.grow("offsetFace", { faces: [upright], mode: "radius", distance: 4 })).toBeCloseTo(wanted, 3);
});

it("refuses a rounded corner a radius that the plate has no room for", async () => {
  const part = editedPart(roundedPlate());
  const step = { faces: [part.face(...CORNER)], mode: "radius", distance: 35 };
  await expect(part.grow("offsetFace", step)).rejects.toThrow("there is no room for a fillet of that size");
});

// The fields replace those of a valid step on the drilled plate. A distance of 2.9999995 is within
// the tolerance of the radius and is shown as 3 mm. Moving the top by -11 goes through a plate
// that is 10 thick.
it.each<[(part: EditedPart) => object, message: string]>([
  [({ face }) => ({ faces: [face(...HOLE)], distance: 2.999_999_5 }), "Offset of 3 mm closes the hole (radius 3 mm)"],
  [() => ({ distance: 0.005 }), "Offset must be at least 0.01 mm in magnitude"],
  [() => ({ distance: -11 }), 'Offset Face failed: Cut: nothing of "Block" would remain'],
  [({ face }) => ({ faces: [face(...TOP), face(...TOP)] }), "A face is listed twice"],
  [(part) => ({ faces: [part.face(...TOP), part.faceOfOther(plate(), TOP)] }), "All faces must belong to one body"],
  [({ face }) => ({ faces: [face(...TOP), face(...HOLE)], mode: "radius" }), "apply to exactly one face"],
  [() => ({ mode: "diameter" }), "Diameter needs a cylindrical face"],
  [() => ({ mode: "total", distance: -1 }), "The total distance must be a positive number"],
  [() => ({ mode: "total" }), "Total needs an opposite face"],
  [({ face }) => ({ mode: "total", opposite: face(0, 5, 5) }), "Total needs an opposite face parallel to the face"],
  [({ face }) => ({ mode: "total", opposite: face(...TOP) }), "The opposite face lies in the plane of the face"],
])("refuses step %#", async (fields, message) => {
  const part = editedPart(drilled());
  // The fields are spread last so that they win over the defaults.
  const step = { faces: [part.face(...TOP)], distance: 1, ...fields(part) };
  await expect(part.grow("offsetFace", step)).rejects.toThrow(message);
});

/** 40 long, 20 wide and 10 high, with the corners at its right end cut off at the angles, in degrees. */
const cornered = (...angles: readonly number[]) => {
  // Points on a circle of radius 5 about (35, 15): 0° gives (40, 15) and 90° gives (35, 20). Two
  // angles make one bevel; more of them make facets that approach a fillet.
  const corner = angles.map((angle): [number, number] => [
    35 + 5 * Math.cos((angle * PI) / 180),
    15 + 5 * Math.sin((angle * PI) / 180),
  ]);
  // Mirrored to the other corner and reversed, so that the outline keeps running one way round and
  // doesn't cross itself.
  const lower = corner.map(([x, y]): [number, number] => [x, 20 - y]).toReversed();
  return make.prism([[0, 0], ...lower, ...corner, [0, 20]], 10);
};

// Facets 15° apart travel with the end, so the full width counts: 4 * 20 * 10 = 800. A single
// bevel turns by 45°, too much for a facet, and stays: the end narrows from 10 to 8, which gives
// 10 * 9 = 90.
it.each<[string, angles: readonly number[], distance: number, growth: number]>([
  ["with the facets that round its edges", [0, 15, 30, 45, 60, 75, 90], 4, 800],
  ["back with them", [0, 15, 30, 45, 60, 75, 90], -2, -400],
  ["alone between bevels", [0, 90], 1, 10 * (10 - 1)],
])("moves an end %s", async (_case, angles, distance, growth) => {
  const part = editedPart(cornered(...angles));
  const end = part.face(40, 10, 5);
  const keys = part.keys();
  expect(await part.grow("offsetFace", { faces: [end], distance, withFacets: true })).toBeCloseTo(growth, 2);
  expect([part.face(40 + distance, 10, 5).key, part.keys()]).toEqual([end.key, keys]);
});

it("widens half a bore that another one crosses, and leaves the body as it was for other steps", async () => {
  const spacer = new GrowingModel(sketchStep("ground", rectangle([-9, -9], 18, 18)), extrudeStep("spacer", "ground"));
  const placements = [{ kind: "point", u: 0, v: 0 }];
  const upright = { holeType: "simple", placements, diameter: 5, extent: { kind: "through" } };
  spacer.add(
    stepOf("hole", "bore", { ...upright, face: spacer.face("spacer", "spacer:end:0") }),
    sketchStep("side", circles([0, 5, 2.5]), { kind: "plane", plane: "XZ", offset: 0 }),
    extrudeStep("across", "side", { distance: 40, symmetric: true, operation: "cut", targetBodyId: "body:spacer" }),
  );
  // Taken before the step runs, as the body gets another shape afterwards.
  const [{ shape }, before] = [spacer.body("spacer"), spacer.volume("spacer")];
  const wall = spacer.face("spacer", "bore:");
  await evaluateFeature(
    stepOf("offsetFace", "wider", { faces: [wall], distance: -0.25 }),
    spacer.state,
    spacer.context,
  );
  expect(before - spacer.volume("spacer")).toBeGreaterThan(5);
  // Drills the earlier shape sideways, from the middle through the wall. This comes out invalid if
  // widening the bore altered geometry that the earlier shape still uses.
  expect(isValidShape(spacer.context.oc, make.cut(shape, make.cylinder(2, 9, [0, 0, 5], [1, 0, 0])))).toBe(true);
});
