/*
 * Rounds edges of small solids and compares the volume taken off with one worked out by hand, from
 * a formula or as a sum over thin slices. Solids are given as functions, which blendBlock calls
 * with its tools before it blends the named edges. Keys of the resulting faces show whether the
 * naming held. Later cases check how much work is spent in the search for room, and which message
 * a refusal carries.
 */
import { expect, it, vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { blendBlock, box, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { blended, unmerged } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

/**
 * Only 1 thick, half the radius of 2 that applies where a case names none, so a fillet along its
 * top edge runs over the side.
 */
const plate: MakeSolid = (make) => make.box([20, 30, 1]);
const disc: MakeSolid = (make) => make.cylinder(10, 1);
const rod: MakeSolid = (make) => make.cylinder(10, 20);

/** With a bevel, 1 wide, beside its right face. */
const bevelled: MakeSolid = (make) => {
  const outline = [
    [0, 0],
    [20, 0],
    [20, 9],
    [19, 10],
    [0, 10],
  ] as const;
  // The bevel takes off a triangle with sides of 1, which is the 0.5 subtracted from the expected
  // section in the cases that use this solid.
  return make.prism(outline, 20);
};

/** The same, with the face beyond the bevel in two. */
const divided: MakeSolid = (make) => unmerged("fuse", bevelled(make), make.box([19, 5, 10], [0, 5, 0]));

/** The upper one is 1 thick. */
const twoLayers: MakeSolid = (make) => unmerged("fuse", make.box([40, 30, 5]), make.box([40, 30, 1], [0, 0, 5]));

// The ball touches the top and passes through the lower edge.
const CLIFF = 2 * Math.sqrt(3) - (Math.sqrt(3) / 2 + (2 * Math.PI) / 3);

// Volumes are a section times the length of the edge. For the notch the ball stays 2 behind the
// front, so at the lower face, 1 above its centre, the cut is still 2 - √3, about 0.27, behind the
// front. That adds a strip 0.27 wide and 1 high to the cliff's section. In two layers the sides
// lie flush, 6 high together, so a radius of 3 fits as on one face.
it.each<[string, MakeSolid, string, BlendFields, removed: number]>([
  ["ends exactly at its far side", plate, "front|top", { kind: "fillet" }, 20 * CLIFF],
  ["does so when it is told to", plate, "front|top", { kind: "fillet", overflow: "cliff" }, 20 * CLIFF],
  ["is cut off there", plate, "front|top", { kind: "fillet", overflow: "notch" }, 20 * (CLIFF + 2 - Math.sqrt(3))],
  ["runs on the face beyond", bevelled, "right|round", { kind: "fillet", radius: 4 }, 20 * (roundedOff(4) - 0.5)],
  ["runs on over a side in two pieces", twoLayers, "front#2|top", { kind: "fillet", radius: 3 }, 40 * roundedOff(3)],
  ["needs no way out when it fits", box, "front|top", { kind: "fillet", overflow: "notch" }, 20 * roundedOff(2)],
])("a fillet %s", async (_case, make, edge, fields, removed) => {
  const result = await blendBlock(make, [edge], fields);
  expect(result.removed).toBeCloseTo(removed, 5);
  // A second rounded face, or one that nothing explains, would add another key with this prefix.
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual(["f:round:0"]);
});

/** The sum over all depths down to that one. */
function integral(areaAt: (depth: number) => number, depth: number): number {
  // Each slice is measured at its middle: for a depth of 1 the first lies at 0.00005 and the last
  // at 0.99995.
  const steps = Array.from({ length: 10_000 }, (_, index) => ((index + 0.5) * depth) / 10_000);
  return (steps.reduce((sum, at) => sum + areaAt(at), 0) * depth) / steps.length;
}

/** How far from its centre, 2 deep, the ball ends. */
const ballAt = (depth: number): number => Math.sqrt(4 - (2 - depth) ** 2);
/**
 * Where the inner radius is the larger one there is nothing left to take off, and the slice must
 * count as 0, not as a negative area.
 */
const ring = (outer: number, inner: number): number => Math.PI * Math.max(0, outer ** 2 - inner ** 2);

/**
 * The cutter sticks out by 1 on both sides, so that none of its ends lies flush with the plate.
 * The hole begins 12 behind the front, well clear of a fillet that reaches 2.
 */
const drilled: MakeSolid = (make) => make.cut(plate(make), make.cylinder(3, 3, [10, 15, -1]));
/**
 * The wall is 1.5 thick and thus too narrow for a radius of 2 on either side.
 */
const tube: MakeSolid = (make) => make.cut(make.cylinder(10, 20), make.cylinder(8.5, 22, [0, 0, -1]));
/** Its walls, 1 thick, lean outwards by 3 in 4. */
const pot: MakeSolid = () => {
  // Pairs of distance from the axis and height. The wall measures 1.25 across, and 1.25 × 0.8 = 1
  // at right angles to its slope.
  const outline = [
    [0, 0],
    [2.5, 0],
    [10, 10],
    [8.75, 10],
    [2, 1],
    [0, 1],
  ] as const;
  const { oc } = emptyModel().context;
  const section = polygonFace(
    oc,
    outline.map(([x, z]) => [x, 0, z]),
  );
  return turnOf(oc, section, [0, 0, 0], [0, 0, 1]);
};
/** The upper of its two sides is 1 thick, with 2 below it. */
const channel: MakeSolid = (make) => make.cut(make.box([20, 30, 5]), make.box([20, 20, 2], [0, 0, 2]));
/** Screwed on at its corners. */
const lid: MakeSolid = (make) => {
  const corners = [
    [4, 4],
    [16, 4],
    [4, 26],
    [16, 26],
  ] as const;
  // Points halfway up the four upright edges, by which these are picked: the corner at [4, 4]
  // leads to [0, 0, 0.5].
  const upright = corners.map(([x, y]): Vec3 => [x < 10 ? 0 : 20, y < 15 ? 0 : 30, 0.5]);
  const round = blended("fillet", plate(make), 4, ...upright);
  // The holes share their centres with the round corners and begin 3 from the sides, so a fillet
  // that reaches 2 inwards misses them and they cancel out of the difference.
  return make.cut(round, ...corners.map(([x, y]) => make.cylinder(1, 3, [x, y, -1])));
};
/**
 * The area of the lid, holes aside, after its outline moves inwards. The corner radius shrinks
 * from 4 by the same amount, and each corner lacks a square less a quarter circle.
 */
const lidAt = (inset: number): number => (20 - 2 * inset) * (30 - 2 * inset) - (4 - Math.PI) * (4 - inset) ** 2;

// Slices are taken by depth below the top. For the pot's outside, the ball's centre is 2 deep,
// where the wall is at 10 - 1.5 = 8.5, and 2 / 0.8 = 2.5 further in, hence the 6. It touches the
// slope 2 × 0.6 deeper still, at 3.2. Inside, with radius 3, the same steps give 6.5 + 3.75 =
// 10.25 and a depth of 3 - 1.8 = 1.2.
it.each<[string, MakeSolid, edge: string, radius: number, removed: number]>([
  ["a plate with a hole", drilled, "front|top", 2, 20 * integral((z) => 2 - ballAt(z), 1)],
  ["a tube, inside", tube, "round#2|top", 2, integral((z) => ring(Math.min(10, 10.5 - ballAt(z)), 8.5), 2)],
  [
    "a pot, outside",
    pot,
    "round#1|top#2",
    2,
    integral((z) => ring(10 - 0.75 * z, Math.max(8.75 - 0.75 * z, 6 + ballAt(z))), 3.2),
  ],
  [
    "a pot, inside",
    pot,
    "round#2|top#2",
    3,
    integral((z) => ring(Math.min(10 - 0.75 * z, 10.25 - Math.sqrt(9 - (3 - z) ** 2)), 8.75 - 0.75 * z), 1.2),
  ],
  ["a lid with round corners", lid, "front|top", 2, integral((z) => lidAt(0) - lidAt(2 - ballAt(z)), 1)],
  ["a channel, one side of it", channel, "front#2|top#2", 4, 20 * integral((z) => 4 - Math.sqrt(16 - (4 - z) ** 2), 1)],
])("a fillet is cut off at the faces of %s", async (_case, make, edge, radius, removed) => {
  const result = await blendBlock(make, [edge], { kind: "fillet", radius, overflow: "notch" });
  // One digit less than for the closed formulas, as the expected value is itself a sum of slices.
  expect(result.removed).toBeCloseTo(removed, 4);
});

const roundFoot: MakeSolid = (make) => blended("fillet", disc(make), 0.4, [0, 10, 0]);

// The ball ends 8 + √3, about 9.73, from the axis at the bottom, where the rounded foot reaches
// only 9.6. So a lower part of the rounding remains, while the upright wall above it is gone and
// its key with it.
it("a fillet leaves a rounding that it cuts into its name", async () => {
  const result = await blendBlock(roundFoot, ["round#2|top"], { kind: "fillet", overflow: "notch" });
  expect(result.keys).toEqual(["bottom", "f:round:0", "round", "top"]);
});

const bracket: MakeSolid = (make) => make.fuse(make.box([20, 30, 3]), make.box([20, 3, 30], [0, 27, 0]));

it("a fillet at the foot of a bracket leaves its upright part alone", async () => {
  const { removed } = await blendBlock(bracket, ["right|top#1"], { kind: "fillet", radius: 4 });
  // The edge is 27 long, up to the upright part, and the foot is 3 high. A cut that went on into
  // the upright part would take off more.
  expect(removed).toBeCloseTo(27 * integral((z) => 4 - Math.sqrt(16 - (4 - z) ** 2), 3), 4);
});

// The added box ends halfway along the bevel and splits the face beyond, so one side of the bevel
// becomes two. The volume must be that of the undivided solid.
it("a fillet runs on over a bevel with more than four sides", { timeout: 60_000 }, async () => {
  const result = await blendBlock(divided, ["right|round"], { kind: "fillet", radius: 4, overflow: "smooth" });
  expect(result.removed).toBeCloseTo(20 * (roundedOff(4) - 0.5), 5);
});

// Both rims of the bevel must lead to the same result.
it.each(["round#2|top", "round#1|round#2"])(
  "a fillet runs on over a bevel round a rod, from %s",
  { timeout: 60_000 },
  async (edge) => {
    const { body, removed } = await blendBlock(rod, ["round|top"], { kind: "chamfer", distance: 1 });
    const blend = { kind: "fillet", radius: 5, overflow: "smooth" } as const;
    const [onBevel, onRod] = [
      await blendBlock(() => body.shape, [edge], blend),
      await blendBlock(rod, ["round|top"], blend),
    ];
    // Bevel and fillet together must take off what the fillet alone takes off the plain rod, so no
    // formula for the round section is needed.
    expect(onBevel.removed + removed).toBeCloseTo(onRod.removed, 4);
  },
);

/** Above its straight part, only 0.1 high, the hole widens at 45°. */
const countersunk: MakeSolid = (make) => {
  const { oc } = emptyModel().context;
  const outline = [
    [0, -1],
    [1.7, -1],
    [1.7, 0.1],
    [4.6, 3],
    [0, 3],
  ] as const;
  const section = polygonFace(
    oc,
    outline.map(([x, z]) => [10 + x, 15, z]),
  );
  // The cutter is turned round the axis of the hole and runs from 1 below the plate to 1 above it.
  return make.cut(make.box([20, 30, 2]), turnOf(oc, section, [10, 15, 0], [0, 0, 1]));
};

it("a fillet below a countersunk plate never joins unsound solids to find room: that takes long, and is in vain", async () => {
  const model = emptyModel();
  const combine = vi.spyOn(model.context, "combine");
  const edges = ["bottom|front", "bottom|round#1"];
  const { removed } = await blendBlock(countersunk, edges, { kind: "fillet", radius: 0.5 }, model);
  // Here slices go by height above the bottom. The ball's centre is 1.7 + 0.5 = 2.2 from the axis,
  // and the hole, 1.6 + z wide above its straight part, has already taken what lies further in.
  const atHole = integral((z) => ring(2.2 - Math.sqrt(0.25 - (0.5 - z) ** 2), Math.max(1.7, 1.6 + z)), 0.5);
  expect(removed).toBeCloseTo(20 * roundedOff(0.5) + atHole, 4);
  // Without this call the check below would hold for an empty list and prove nothing.
  expect(combine).toHaveBeenCalled();
  expect(combine.mock.calls.every(([, tool]) => model.context.isSolidValid(tool.shape))).toBe(true);
});

it("a fillet beside bevels whose corners end in tips of cones is refused soon", async () => {
  const corners: readonly Vec3[] = [0, 20].flatMap((x) => [0, 30].map((y): Vec3 => [x, y, 1]));
  const rounded: MakeSolid = (make) => blended("fillet", make.box([20, 30, 5.2]), 2, ...corners);
  // Two bevels of 2.4 leave 0.4 of the height of 5.2 upright. As 2.4 is more than the corner
  // radius of 2, the cones at the corners shrink to a tip before the bevel ends.
  const { body } = await blendBlock(rounded, ["left|top", "bottom|left"], { kind: "chamfer", distance: 2.4 });
  const fillet = blendBlock(() => body.shape, ["left|round#8"], { kind: "fillet", radius: 1 });
  await expect(fillet).rejects.toThrow("Fillet failed: it fails on the highlighted edge");
});

it.each<[string, BlendFields, part: number]>([
  ["takes all the work it needs to run on where it is told to", { kind: "fillet", overflow: "smooth" }, 1],
  ["takes little to try whether it can, as there are other ways", { kind: "fillet" }, 0.1],
])("a fillet %s", async (_case, fields, part) => {
  const model = emptyModel();
  const run = vi.spyOn(model.context.fullLibrary, "run");
  // With smooth alone this plate is refused, as a case below shows. Just the call to the library
  // counts here, so the failure is swallowed.
  await blendBlock(plate, ["front|top"], fields, model).catch(() => {});
  // The third argument is the share of the work allowed; the others are left open. It also matters
  // that there is no second attempt.
  expect(run).toHaveBeenCalledExactlyOnceWith(
    "removeFaces",
    [expect.anything(), expect.anything(), part],
    expect.anything(),
  );
  run.mockRestore();
});

it("a fillet leans a round face as well", async () => {
  const result = await blendBlock(disc, ["round|top"], { kind: "fillet", overflow: "cliff" });
  // The lower rim keeps its radius of 10 because the lean turns about it. The fillet ends exactly
  // there and uses up the whole side, so no key is left for that.
  expect(result.areaOf("bottom")).toBeCloseTo(100 * Math.PI, 5);
  expect(result.keys).toEqual(["bottom", "f:round:0", "top"]);
});

// Cases name what is refused and the message for it. Those that begin with a bracket give just the
// part about one way of finding room.
it.each<[string, MakeSolid, readonly string[], BlendFields, message: string]>([
  [
    "a fillet wider than both faces",
    (make) => make.box([3, 20, 3]),
    ["front|right", "right|top"],
    { kind: "fillet", radius: 4, overflow: "notch" },
    "Fillet failed: the fillet is wider than both faces of an edge (no overflow mode applies); try a smaller radius",
  ],
  [
    "to end in a ridge on an earlier rounding, unless it is told to",
    (make) => blended("fillet", box(make), 3, [10, 0, 0]),
    ["front|top"],
    { kind: "fillet", radius: 8 },
    "Fillet failed: an older rounding or another smooth face beside the highlighted edges is in the way",
  ],
  [
    "to do so all the way round",
    roundFoot,
    ["round#2|top"],
    { kind: "fillet" },
    "Fillet failed: an older rounding or another smooth face beside the highlighted edges is in the way",
  ],
  [
    "a way out that leads nowhere",
    plate,
    ["front|top"],
    { kind: "fillet", overflow: "smooth" },
    "Fillet failed: the fillet runs over a face and no overflow fits (Smooth: the face the fillet runs over cannot be removed (its neighbours do not meet))",
  ],
  [
    "to fill a corner past the end of its floor, which would leave the body as it was",
    (make) => make.fuse(make.box([20, 30, 5]), make.box([20, 29, 10], [0, 1, 0])),
    ["front#2|top#1"],
    { kind: "fillet", overflow: "notch" },
    "(Notch: the fillet does not fit even past the faces beyond)",
  ],
  [
    "to run on over the side of a blind hole, which would make another hole of it",
    (make) => make.cut(box(make), make.cylinder(3, 9, [10, 15, 2])),
    ["round|top#1"],
    { kind: "fillet", radius: 4, overflow: "smooth" },
    "(Smooth: the face the fillet runs over does not vanish along the whole fillet)",
  ],
  [
    "to take off a boss that stands out over the side, with the edge below it",
    (make) =>
      make.cut(
        make.fuse(make.box([20, 30, 9]), make.cylinder(4.5, 15, [10, 4, 8])),
        make.cylinder(2.5, 24, [10, 4, 0]),
      ),
    ["bottom#1|round#1"],
    { kind: "fillet", radius: 3.3, overflow: "smooth" },
    "(Smooth: the fillet onto the face beyond is not valid)",
  ],
  [
    "to make a cone of such a boss",
    (make) => make.fuse(make.box([56, 34, 9]), make.cylinder(8, 10, [9, 2, 8])),
    ["bottom#1|round"],
    { kind: "fillet", overflow: "cliff" },
    "(Cliff: the cliff tilt turns the face over)",
  ],
  [
    "to round an inner corner anew in place of the side asked for",
    (make) => blended("fillet", bracket(make), 4, [10, 27, 3]),
    ["left|round"],
    { kind: "fillet", radius: 3.5, overflow: "smooth" },
    "(Smooth: the face the fillet runs over cannot be removed",
  ],
  [
    "to lose a loose rod that lies close by",
    (make) => make.fuse(make.box([55, 35, 2]), make.cylinder(8, 55, [0, -7, -6], [1, 0, 0])),
    ["left#2|top"],
    { kind: "fillet", radius: 3, overflow: "notch" },
    "(Notch: a piece of the body gets lost)",
  ],
])("refuses %s", async (_case, make, edges, fields, message) => {
  // A string given to toThrow needs to occur somewhere in the message, so a part of it is enough.
  await expect(blendBlock(make, edges, fields)).rejects.toThrow(message);
});
