/*
 * Checks fillets and chamfers by what they do to small solids: the volume taken off, the areas
 * that are left, the names of the faces, and the message and blamed edges of a refusal. Most cases
 * go through blendBlock, which builds a solid, blends the edges named by their two faces and
 * measures the result. Cases that need earlier steps build a model first and evaluate the blend on
 * it. Expected volumes are worked out from the section of the blend times the length of the edge,
 * and a negative removal means that material was added in a concave edge.
 */
import { expect, it, vi } from "vitest";

import type { FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import {
  blendBlock,
  box,
  edgeRefs,
  roundedOff,
  type BlendFields,
  type MakeSolid,
} from "#test/support/kernel/blend-block.ts";
import { GrowingModel, stepOf } from "#test/support/kernel/growing-model.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { primitiveStep, showModel, worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { evaluateFilletChamfer } from "./evaluate-fillet-chamfer.ts";

/**
 * Rules and expected references name the solid of blendBlock by this id.
 */
const BODY = "body:block";
/** A box with a shelf at its right side, 1 thick. */
const shelf: MakeSolid = (make) => make.fuse(make.box([40, 30, 1]), box(make));

// The box is 20 wide, 30 deep and 10 high, and a size that isn't given is 2. A chord of 2 across a
// right angle belongs to a radius of 2 / √2 = √2. At 30° the second leg of the bevel is 2 · tan
// 30° ≈ 1.155, so the triangle measures 2 · 1.155 / 2 ≈ 1.155 as well.
it.each<[string, BlendFields, removed: number, frontLoses: number, topLoses: number]>([
  ["a radius", { kind: "fillet" }, roundedOff(2), 2, 2],
  ["a width", { kind: "fillet", sizeMode: "chord" }, roundedOff(Math.SQRT2), Math.SQRT2, Math.SQRT2],
  // The area between the corner and the curve is 99/560 of the square.
  ["an even bend", { kind: "fillet", continuity: "g2" }, (99 / 560) * 4, 2, 2],
  ["a bevel", { kind: "chamfer" }, 2, 2, 2],
  ["a bevel with two distances", { kind: "chamfer", mode: "twoDistances", distance2: 3 }, 3, 2, 3],
  ["a flipped bevel", { kind: "chamfer", mode: "twoDistances", distance2: 3, flip: true }, 3, 3, 2],
  ["a bevel at 30°", { kind: "chamfer", mode: "distanceAngle", angle: 30 }, 2 / Math.sqrt(3), 2, 2 / Math.sqrt(3)],
  ["a bevel at the usual angle", { kind: "chamfer", mode: "distanceAngle" }, 2, 2, 2],
])("takes %s off an edge", async (_case, fields, removed, frontLoses, topLoses) => {
  const result = await blendBlock(box, ["front|top"], fields);
  // The edge is 20 long, so dividing by it leaves the area of the section: 2 · 2 / 2 = 2 for the
  // plain bevel.
  expect(result.removed / 20).toBeCloseTo(removed, 6);
  // The front is 20 by 10 and the top 20 by 30; each loses a strip along the edge, as wide as the
  // blend reaches on that face. With a radius of 2 the front keeps 20 · 8 = 160.
  expect(result.areaOf("front")).toBeCloseTo(20 * (10 - frontLoses), 5);
  expect(result.areaOf("top")).toBeCloseTo(20 * (30 - topLoses), 5);
  const sides = ["back", "bottom", "front", "left", "right", "top"];
  // The six old names must survive, and the one new face is numbered from 0.
  expect(result.keys).toEqual([...sides, `f:${fields.kind === "fillet" ? "round" : "chamfer"}:0`].toSorted());
});

/**
 * The ball's lowest point is at 47 − 40 = 7, so the dish is 1 deep. At the top it is a circle of
 * radius √(40² − 39²) ≈ 8.9, which runs out over the front and back, 6 away, but stops short of
 * the left and right, 15 away.
 */
const dished: MakeSolid = (make) => make.cut(make.box([30, 12, 8]), make.ball(40, [15, 6, 47]));

it("rounds a top whose dish leaves thin edges at its sides", async () => {
  const sides = ["left|top#1", "right|top#2", "front|round", "back|round"];
  const beside = ["front|top#1", "front|top#2", "back|top#1", "back|top#2"];
  const dish = ["round|top#1", "round|top#2~1", "round|top#2~2"];
  const round = (radius: number) => blendBlock(dished, [...sides, ...beside, ...dish], { kind: "fillet", radius });
  const [small, large] = [await round(0.5), await round(1)];
  // Twice the radius gives four times the section; the precision of 0 digits allows for the places
  // where roundings meet.
  expect(large.removed / small.removed).toBeCloseTo(4, 0);
  // Names must not depend on the size of the radius, or later steps would lose their faces when it
  // is edited.
  expect(large.keys).toEqual(small.keys);
});

/**
 * The channel runs through from front to back between x = 5 and 15 and is 6 deep. The pin stands
 * at x = 50 without touching the box, so the shape has two separate solids.
 */
const channelAndPin: MakeSolid = (make) =>
  make.fuse(make.cut(box(make), make.box([10, 30, 10], [5, 0, 4])), make.cylinder(3, 5, [50, 0, 0]));

it("bevels a wall of a channel in a body that has a loose pin too", async () => {
  const { removed } = await blendBlock(channelAndPin, ["front|right#1"], { kind: "chamfer" });
  // The bevel's section is 2 and the upright edge of the channel is 10 − 4 = 6 high; an outer edge
  // of the box would give 2 · 10.
  expect(removed).toBeCloseTo(2 * 6, 6);
});

// The left and right sides are 30 by 10 and cut the fillet at its two ends, so what each loses
// from its 300 shows the radius there: about 0.21 for 1 and 1.93 for 3.
it("changes the radius from one end of an edge to the other", async () => {
  const { areaOf } = await blendBlock(box, ["front|top"], { kind: "fillet", radius: 1, radius2: 3 });
  expect([areaOf("left"), areaOf("right")].map((area) => 300 - (area ?? 0))).toEqual([
    expect.closeTo(roundedOff(1), 4),
    expect.closeTo(roundedOff(3), 4),
  ]);
});

// Here rules alone choose the edges. The shelf has one concave edge, 30 long at the foot of the
// box, and rounding it adds material, hence the minus sign.
it.each<[string, MakeSolid, BlendFields, removed: number, blended: number]>([
  // What is left is a smaller box grown by the radius on all sides.
  ["all convex edges", box, { kind: "fillet", rules: [{ kind: "convex", bodyId: BODY }] }, 195.303889, 12],
  ["all concave edges", shelf, { kind: "fillet", rules: [{ kind: "concave", bodyId: BODY }] }, -30 * roundedOff(2), 1],
  [
    "the edges of a round face, but not its seam",
    (make) => make.cylinder(5, 10),
    { kind: "chamfer", rules: [{ kind: "faceEdges", face: faceRef("round", [0, 0, 5]) }] },
    // Two rings with a triangle as their section, whose middle runs at a third of its width from the outside.
    2 * 2 * 2 * Math.PI * (5 - 2 / 3),
    2,
  ],
])("finds %s", async (_case, make, fields, removed, blended) => {
  const result = await blendBlock(make, [], fields);
  expect(result.removed).toBeCloseTo(removed, 5);
  // Only names made for blended edges match, so the count is that of the edges found: 12 for the
  // box and 2 for the cylinder, whose seam is passed over.
  expect(result.keys.filter((key) => /^f:(?:round|chamfer):/u.test(key))).toHaveLength(blended);
});

/** A bar with round sides lies on a plate and touches it with its flat bottom; the wall beside it stands upright. */
const barOnPlate: MakeSolid = (make) =>
  [
    make.box([6, 20, 10], [-3, 0, 5]),
    make.cylinder(5, 20, [-3, 0, 10], [0, 1, 0]),
    make.cylinder(5, 20, [3, 0, 10], [0, 1, 0]),
    make.box([2, 20, 10], [-20, 0, 5]),
  ].reduce((plate, part) => make.fuse(plate, part), make.box([40, 20, 5], [-20, 0, 0]));

it("says which concave edges can't be rounded, since their faces touch", async () => {
  const model = emptyModel();
  const rules = [{ kind: "concave", bodyId: BODY }] as const;
  const { removed } = await blendBlock(barOnPlate, [], { kind: "fillet", radius: 1, rules }, model);
  // Only the foot of the wall is rounded, 20 long. The two edges where the round sides leave the
  // plate, at x = −3 and 3, start with no angle and are left to the warning.
  expect(removed).toBeCloseTo(-20 * roundedOff(1), 5);
  expect(model.warnings).toEqual([expect.stringMatching(/^2 edges are left sharp/u)]);
});

/**
 * The cases differ in the key and the centroid only; the rest of the signature is the same for
 * every face and isn't measured from the solid.
 */
function faceRef(key: string, centroid: readonly [number, number, number]) {
  return {
    bodyId: BODY,
    key,
    signature: { surface: "other", normal: null, centroid, area: 1, adjacentFaces: 1 },
  } as const;
}

// The top has four edges, and right|top is both picked by hand and found by the rule. It must
// count once and keep the first place, which the picked edges have.
it("calls an edge that a rule finds as well after its place in the list", async () => {
  const rules = [{ kind: "faceEdges", face: faceRef("top", [10, 15, 10]) }] as const;
  const { keys, body } = await blendBlock(box, ["right|top"], { kind: "fillet", rules });
  const first = body.faces.find(({ key }) => key === "f:round:0");
  // A rounding of 2 along the right side lies between x = 18 and 20, so this tells right|top from
  // the other three edges.
  expect(first?.centroid[0]).toBeGreaterThan(18);
  expect(keys.filter((key) => key.startsWith("f:round:"))).toEqual(
    [0, 1, 2, 3].map((position) => `f:round:${position}`),
  );
});

/** Rounds two edges of a box, then bevels the end of the first rounding; a later call may bring the edge of an earlier. */
async function bevelRounding(height: number, reference?: readonly EdgeRef[]) {
  const model = emptyModel();
  const { body } = await blendBlock(
    (make) => make.box([20, 30, height]),
    ["front|top", "right|top"],
    { kind: "fillet" },
    model,
  );
  // Without a reference the edge is looked up in this model. With one, the names and measurements
  // come from a box of another height and have to be found again here.
  const edges = reference ?? edgeRefs(model, body, ["f:round:0|left"]);
  const step = { kind: "chamfer", id: "g", name: "Bevel", suppressed: false, edges, distance: 0.5 } as const;
  await evaluateFilletChamfer(step, model.state, model.context);
  return { edges, keys: body.faces.map(({ key }) => key).toSorted(), warnings: model.warnings };
}

it("names the same faces again when an earlier step has changed", async () => {
  const low = await bevelRounding(10);
  expect(low.keys).toContain("g:chamfer:0");
  expect(low.warnings).toEqual([]);
  // The box is four times as high now, yet the edge taken from the low one must lead to the same
  // names, and without a warning.
  expect(await bevelRounding(40, low.edges)).toEqual(low);
});

/** Its top has more than fifty edges. */
const grille: MakeSolid = (make) =>
  make.cut(
    make.box([60, 20, 4]),
    ...Array.from({ length: 13 }, (_, slot) => make.box([2, 12, 4], [4 + 4 * slot, 4, 0])),
  );

// Each of the 13 slots adds 4 edges to the outer 4, which makes 56 round the top.
it("keeps the names of faces with many edges", async () => {
  const { keys, removed } = await blendBlock(grille, ["left#1|top"], { kind: "chamfer", distance: 1 });
  // The outer left edge is 20 long and the section of the bevel is 1 / 2.
  expect(removed).toBeCloseTo(10, 6);
  // The names of the many side walls are filtered out; the top must still be one face under its
  // plain name.
  expect(keys.filter((key) => !/^(?:left|right|front|back)(?:#|$)/u.test(key))).toEqual([
    "bottom",
    "f:chamfer:0",
    "top",
  ]);
});

const PAIR = ["front|top", "right|top"];
/** The hole opens into the round end of a slot from below, and leaves a crescent of its roof. */
const nestedHole: MakeSolid = (make) => {
  // The slot is 5 high and its round end reaches x = 16 − 2.5 = 13.5, which is where the axis of
  // the upper hole stands.
  const plate = make.box([40, 30, 10]);
  const slot = make.fuse(make.box([9, 5, 5], [16, 12.5, 0]), make.cylinder(2.5, 5, [16, 15, 0]));
  return make.cut(make.cut(plate, slot), make.cylinder(2.2, 5, [13.5, 15, 5]));
};
/**
 * The cylinder of radius 5 is as wide as the box, so its side runs smoothly into the front and
 * back at x = 20.
 */
const roundEnd: MakeSolid = (make) => make.fuse(make.box([20, 10, 10]), make.cylinder(5, 10, [20, 5, 0]));
/** With walls of 2. */
const tray: MakeSolid = (make) => make.cut(make.box([40, 30, 20]), make.box([36, 26, 18], [2, 2, 2]));

// The sizes are chosen against the solid. The shelf is 1 thick, so a bevel of 1.5 doesn't fit on
// its outer side, while 0.5 there and 1.5 on the top would. On the box, two fillets of 6 need 12
// of a front that is 10 high. Blamed edges are given only where the message is about certain edges
// and not about the input.
it.each<[string, MakeSolid, readonly string[], BlendFields, message: string, blamed?: readonly string[]]>([
  ["no radius", box, PAIR, { kind: "fillet", radius: 0 }, "Radius must be positive"],
  ["no end", box, PAIR, { kind: "chamfer", distance: 1e308 }, "Distance is too large"],
  ["no distance", box, PAIR, { kind: "chamfer", distance: 0.009 }, "Distance must be positive"],
  ["no edge", box, [], { kind: "fillet" }, "Select at least one edge"],
  [
    "a rule for another body",
    box,
    PAIR,
    { kind: "fillet", rules: [{ kind: "convex", bodyId: "body:other" }] },
    "All edges of one feature must belong to the same body",
  ],
  [
    "rules that find nothing",
    box,
    [],
    { kind: "fillet", rules: [{ kind: "concave", bodyId: BODY }] },
    'No edge matches: all concave edges found nothing on "Block"',
  ],
  ["no end radius", box, PAIR, { kind: "fillet", radius2: 0, overflow: "smooth" }, "End radius must be positive"],
  [
    "an end radius of a width",
    box,
    PAIR,
    { kind: "fillet", radius2: 1, sizeMode: "chord" },
    "A variable fillet takes no chord width, G2 or setback corners (remove the end radius)",
  ],
  [
    "no second distance",
    box,
    PAIR,
    { kind: "chamfer", mode: "twoDistances", distance2: 0 },
    "Distance 2 must be positive",
  ],
  [
    "a flat angle",
    box,
    PAIR,
    { kind: "chamfer", mode: "distanceAngle", angle: 89.5 },
    "Chamfer angle must be between 0.5° and 89.5°",
  ],
  [
    "a way over for a fillet with two radii",
    box,
    PAIR,
    { kind: "fillet", radius2: 1, overflow: "smooth" },
    "Overflow modes take a constant-radius fillet (no end radius, chord width, G2 or setback corners)",
  ],
  [
    "one edge too many",
    shelf,
    ["front|left", "back|left", "left|top#1", "right#2|top#2"],
    { kind: "chamfer", distance: 1.5 },
    "Chamfer failed: it fails on the highlighted edge; try a smaller distance",
    ["right#2|top#2"],
  ],
  [
    "two edges too many",
    shelf,
    ["front|left", "right#2|top#2", "bottom|right#2"],
    { kind: "chamfer", distance: 1.5 },
    "Chamfer failed: it fails on 2 highlighted edges; try a smaller distance",
    ["right#2|top#2", "bottom|right#2"],
  ],
  [
    "a bevel that fits only the other way round",
    shelf,
    ["right#2|top#2"],
    { kind: "chamfer", mode: "twoDistances", distance: 1.5, distance2: 0.5 },
    "Chamfer failed: it fits only with its sides flipped; flip them, or try smaller values",
    ["right#2|top#2"],
  ],
  [
    "the seam of a round face",
    (make) => make.cylinder(5, 10),
    ["round|round"],
    { kind: "chamfer", distance: 1 },
    "Chamfer failed: the surface is smooth at the highlighted edge, so there is no corner to bevel; choose a sharp edge",
    ["round|round"],
  ],
  [
    "edges at which a round end begins",
    roundEnd,
    ["front|round", "back|round"],
    { kind: "fillet", radius: 1 },
    "Fillet failed: the surface is smooth at the 2 highlighted edges, so there is no corner to round; choose a sharp edge",
    ["back|round", "front|round"],
  ],
  [
    "a sharp edge, but not the smooth one beside it",
    roundEnd,
    ["front|round", "left|top"],
    { kind: "chamfer", distance: 30 },
    "Chamfer failed: it fails on the highlighted edge; try a smaller distance",
    ["left|top"],
  ],
  [
    "edges that leave each other no room",
    box,
    ["front|top", "bottom|front"],
    { kind: "fillet", radius: 6 },
    "Fillet failed: the edges fail together (2); try a smaller radius, or fillet the neighbouring edges together",
    ["bottom|front", "front|top"],
  ],
  [
    "a bevel wider than a round face",
    (make) => make.cylinder(5, 10),
    ["round|top"],
    { kind: "chamfer", distance: 6 },
    "Chamfer failed: the distance does not fit the faces next to the edge; try a smaller value",
    ["round|top"],
  ],
  [
    "a bevel whose corners would bulge far into the body",
    nestedHole,
    ["bottom#2|round#1~1"],
    { kind: "chamfer", distance: 1.2 },
    "Chamfer failed: the distance does not fit the faces next to the edge; try a smaller value",
    ["bottom#2|round#1~1"],
  ],
  [
    "a rounding that would come out inside a case",
    tray,
    ["bottom|left#1"],
    { kind: "fillet", radius: 7.5 },
    "Fillet failed: the radius does not fit the faces next to the edge; try a smaller value",
    ["bottom|left#1"],
  ],
])("refuses %s", async (_case, make, edges, fields, message, blamed) => {
  // The order of the keys counts too: back|round comes before front|round although they were
  // chosen the other way round.
  const refs = blamed && { bodyId: BODY, edgeKeys: blamed };
  await expect(blendBlock(make, edges, fields)).rejects.toThrow(expect.objectContaining({ message, refs }));
});

// Before the cases for which the library takes much memory, as all of it is copied here.
it("goes on after a fillet round the mouth of a modelled thread, over which the library crashes", async () => {
  const model = new GrowingModel(partStep("fastener", { part: "nut", size: "M3", thread: "modelled" }));
  const nut = model.body("p");
  // Both calls share one model and context, so the second shows that these still work after the
  // library has crashed in the first.
  const round = async (edge: string): Promise<void> =>
    evaluateFilletChamfer(
      { id: "f", name: "Rim", kind: "fillet", suppressed: false, radius: 0.5, edges: edgeRefs(model, nut, [edge]) },
      model.state,
      model.context,
    );
  await expect(round("p:bottom|p:chamfer#1")).rejects.toThrow("Fillet failed: it fails on the highlighted edge");
  await round("p:bottom|p:chamfer#2");
  expect(model.body("p").faces.map(({ key }) => key)).toContain("f:round:0");
});

// A positive draft leaves the start as the wide end, a negative one the end. At the wide end the
// faces meet at less than 90°, by the amount of the draft.
it.each([
  [3, "start", 1],
  [-2, "end", 0.5],
])("rounds the wide end of a box with a draft of %s°", async (taper, end, radius) => {
  const model = new GrowingModel(
    sketchStep("s", rectangle([0, 0], 60, 40)),
    extrudeStep("a", "s", { distance: 20, taper }),
  );
  const body = model.body("a");
  // An edge is named by its two faces in sorted order with a bar between them, so the start and
  // end faces give the same form.
  const rim = [0, 1, 2, 3].map((line) => [`a:${end}:0`, `a:side:0:line${line}`].toSorted().join("|"));
  // Measured first, because the evaluation puts the rounded shape on this same body.
  const before = model.context.volumeOf(body.shape);
  const common = { id: "f", name: "Rim", kind: "fillet", suppressed: false } as const;
  await evaluateFilletChamfer({ ...common, radius, edges: edgeRefs(model, body, rim) }, model.state, model.context);
  const draft = (Math.abs(taper) * Math.PI) / 180;
  // For faces at an angle of a, the section is r² · (1 / tan(a / 2) − (π − a) / 2). With a draft
  // of 3°, a is 87° and a radius of 1 gives about 0.242, against 0.215 at a right angle.
  const section = radius ** 2 * (1 / Math.tan((Math.PI / 2 - draft) / 2) - (Math.PI / 2 + draft) / 2);
  // The sketched outline is 2 · (60 + 40) = 200 long. At the end each side has moved out by 20 ·
  // tan 2° ≈ 0.7, which adds it eight times, about 5.6.
  const length = 200 + (end === "end" ? 8 * 20 * Math.tan(draft) : 0);
  // The ratio is only near 1, since the formula counts the overlap of two roundings at each corner
  // twice.
  expect((before - model.context.volumeOf(body.shape)) / section / length).toBeCloseTo(1, 1);
});

/** The middle of its sides lies above the step. */
const stepped: MakeSolid = (make) => make.fuse(make.box([20, 30, 5]), make.box([20, 8, 25]));
/**
 * The arm is 5 high and sticks out 22 behind the post, so its far end is much lower than the radii
 * tried there.
 */
const hook: MakeSolid = (make) => make.fuse(make.box([20, 30, 5], [0, 0, 20]), make.box([20, 8, 25]));

// The corner is rounded with a radius of 1 first. That makes the next edge run on smoothly round
// it, so the wide fillet has to follow into the narrow face.
it.each<[string, MakeSolid, corner: string, edge: string, radii: Pick<FilletFeature, "radius" | "radius2">]>([
  ["a flat end", box, "front|top", "left|top", { radius: 12 }],
  ["an end with a step", stepped, "back#2|top#2", "back#2|left", { radius: 7, radius2: 9 }],
  ["the narrow part of a hook", hook, "back#2|top", "back#2|left", { radius: 9, radius2: 12 }],
])(
  "refuses to go round a corner of %s that is narrower than the fillet, over which the library crashes",
  async (_end, make, corner, edge, radii) => {
    const model = emptyModel();
    const { body } = await blendBlock(make, [corner], { kind: "fillet", radius: 1 }, model);
    const edges = edgeRefs(model, body, [edge]);
    const wide = { id: "g", name: "Wide", suppressed: false, kind: "fillet", ...radii, edges } as const;
    await expect(evaluateFilletChamfer(wide, model.state, model.context)).rejects.toThrow(
      "Fillet failed: it fails on the highlighted edge; try a smaller radius",
    );
  },
);

// The end radius of 11 is more than the box is high, but the fillet begins with 3. It must not be
// refused for its greatest radius alone.
it("may grow wider than the face once it is round the corner", async () => {
  const model = emptyModel();
  const { body } = await blendBlock(box, ["front|top"], { kind: "fillet", radius: 1 }, model);
  const edges = edgeRefs(model, body, ["left|top"]);
  const growing = {
    id: "g",
    name: "Growing",
    suppressed: false,
    kind: "fillet",
    radius: 3,
    radius2: 11,
    edges,
  } as const;
  await evaluateFilletChamfer(growing, model.state, model.context);
  expect(body.faces.map(({ key }) => key)).toContain("g:round:0");
});

it("doesn't look for the edges to blame without end", async () => {
  const model = emptyModel();
  // The spy lets the real limit run, so the search behaves as usual and only its arguments are
  // recorded. It has to be in place before the blend starts.
  const limit = vi.spyOn(model.context.clock, "limit");
  const tried = blendBlock(box, ["front|top", "bottom|front"], { kind: "fillet", radius: 6 }, model);
  await expect(tried).rejects.toThrow("the edges fail together");
  // The text handed over with the limit must already advise a smaller radius.
  expect(limit).toHaveBeenCalledWith(5000, expect.stringContaining("try a smaller radius"));
});

/** The library can't bevel the edges of windows whose bar is lower than the frame. */
const fourBarredWindows: MakeSolid = (make) => {
  // The bar is level with the bottom and 2 lower than the frame. It splits each of the four holes
  // into two windows.
  const holes = [0, 24, 48, 72].map((x) => make.cylinder(9, 6, [x, 0, 0]));
  return make.fuse(make.cut(make.box([96, 24, 6], [-12, -12, 0]), ...holes), make.box([94, 2, 4], [-11, -1, 0]));
};

it("tries its ways only on those edges of a grille that fail by themselves", async () => {
  const model = emptyModel();
  // Spying on the prototype catches every chamfer builder, whichever way creates it. The calls
  // still reach the library.
  const edges = vi.spyOn(model.context.oc.BRepFilletAPI_MakeChamfer.prototype, "NbContours");
  const rules = [{ kind: "faceEdges", face: faceRef("bottom", [36, 0, 0]) }] as const;
  const tried = blendBlock(fourBarredWindows, [], { kind: "chamfer", distance: 0.4, rules }, model);
  await expect(tried).rejects.toThrow("it fails on 8 highlighted edges");
  const asked = edges.mock.results.reduce((sum, { value }) => sum + Number(value), 0);
  // The bottom has 20 edges: 4 outside and 2 round each of the 8 windows. The sum of contours over
  // all attempts stays below five times that, which it couldn't if each way took on the whole
  // face.
  expect(asked).toBeLessThan(5 * 20);
});

it("rounds the crotch of a tee, where the library first keeps the wrong piece of the run", async () => {
  const model = new GrowingModel(
    sketchStep("run", circles([0, 0, 8]), { kind: "plane", plane: "XZ", offset: -30 }),
    extrudeStep("b", "run", { distance: 60 }),
    sketchStep("branch", circles([0, 0, 8])),
    extrudeStep("join", "branch", { distance: 35, operation: "join", targetBodyId: "body:b" }),
  );
  const common = { id: "f", name: "Crotch", suppressed: false, edges: [] };
  const rules = [{ kind: "concave", bodyId: "body:b" }] as const;
  // Taken before the fillet, whose material in the crotch makes the later volume the greater one.
  const before = model.context.volumeOf(model.body("b").shape);
  await evaluateFilletChamfer({ ...common, kind: "fillet", radius: 1, rules }, model.state, model.context);
  // The two pipes meet at right angles in the middle of the crotch, and pass into each other at its ends.
  expect(model.context.volumeOf(model.body("b").shape) - before).toBeCloseTo(4.3, 1);
});

/**
 * The wall is 2 thick and stands on the plate across a hole of radius 5, so the hole interrupts
 * its foot on both sides.
 */
const wallAcrossHole: MakeSolid = (make) =>
  make.fuse(make.cut(make.box([40, 40, 4], [-20, -20, 0]), make.cylinder(5, 4)), make.box([2, 40, 6], [-1, -20, 4]));

it.each<[BlendFields["kind"], added: number]>([
  // The section of the blend, as far as there is plate beside the wall.
  ["fillet", 13.00991],
  ["chamfer", 30.37464],
])("blends the foot of a wall across a hole with a %s", async (kind, added) => {
  // Each side of the wall has two feet, one on either side of the hole, each 20 − √24 ≈ 15.1 long.
  // Four of them with a bevel section of 1 / 2 give 30.2; the expected value is a little more,
  // since the hole gets narrower away from the wall.
  const feet = ["left#2|top#1~1", "left#2|top#1~2", "right#1|top#3~1", "right#1|top#3~2"];
  const { removed } = await blendBlock(wallAcrossHole, feet, { kind, radius: 1, distance: 1 });
  expect(-removed).toBeCloseTo(added, 3);
});

const blade: MakeSolid = (make) =>
  make.prism(
    [
      [0, 0],
      [60, -1],
      [60, 1],
    ],
    10,
  );

it("rounds a knife edge, which takes off much more than the rounding covers", async () => {
  // Half the angle of the knife, whose sides drift apart by 2 over a length of 60.
  const half = Math.atan(1 / 60);
  const { removed } = await blendBlock(blade, ["back|front"], { kind: "fillet", radius: 0.4 });
  // The rounding touches the sides 0.4 · 60 = 24 behind the edge, and everything in front of it
  // goes: about 93.5, although the radius is just 0.4.
  expect(removed).toBeCloseTo(10 * 0.4 ** 2 * (1 / Math.tan(half) - Math.PI / 2 + half), 4);
});

/**
 * The side between the last point and the first is only about 10 long, and so is the height.
 */
const splinter: MakeSolid = (make) =>
  make.prism(
    [
      [-21.3, 35],
      [30, 0],
      [30, 40],
      [-30, 40],
    ],
    10,
  );

// One radius is more than four times the length of the short side. The refusal has to be an
// ordinary error that names edges, so that the program can go on.
it("refuses two radii that are far wider than a face beside the edge, over which the library would crash", async () => {
  const fields: BlendFields = { kind: "fillet", radius: 46.9, radius2: 5.8, rules: [{ kind: "convex", bodyId: BODY }] };
  await expect(blendBlock(splinter, [], fields)).rejects.toThrow("Fillet failed: it fails on 10 highlighted edges");
});

it("leaves the body sound for other steps when it fails", async () => {
  const onPlate = { plane: onXY(10), targetBodyId: "body:plate", operation: "join" } as const;
  // The groove takes y from −12 to −8, while the pins reach down to −10 and −9, so each of them
  // stands partly over it.
  const plate = await showModel(
    primitiveStep("plate", "box", { width: 60, depth: 40, height: 10 }),
    primitiveStep("thin", "cylinder", { ...onPlate, radius: 2, height: 4, center: [-16, -8, 10] }),
    primitiveStep("thick", "cylinder", { ...onPlate, radius: 4, height: 4, center: [19, -5, 10] }),
    // Both pins overhang it.
    primitiveStep("groove", "box", {
      ...onPlate,
      width: 100,
      depth: 4,
      height: 5,
      center: [0, -10, 10],
      flip: true,
      operation: "cut",
    }),
  );
  const wider = (distance: number) =>
    stepOf("offsetFace", "wider", { faces: [plate.face("plate", "plate:side:1")], distance });
  // Every step below starts from the same plate, so damage done to its shape by a refused bevel
  // would show in the next one.
  const model = await plate.with(wider(0.6));
  const edges = [
    model.edge("plate", "plate:top#1", "thin:side"),
    model.edge("plate", "groove:side:1", "plate:top#1~3"),
  ];
  const refused = async (chosen: typeof edges) =>
    (await model.failure(stepOf("chamfer", "c", { edges: chosen, mode: "equal", distance: 0.7 }))).message;
  expect(await refused(edges)).toBeDefined();
  // Another distance on the same plate must still work after the refusal.
  await expect(plate.with(wider(0.7))).resolves.toBeDefined();
  // The first edge alone is refused too, which takes the failure through a smaller selection.
  expect(await refused(edges.slice(0, 1))).toBeDefined();
  await expect(plate.with(wider(0.8))).resolves.toBeDefined();
});

it("leaves the rim of a hand wheel sound when its bore can't be bevelled", async () => {
  const inRim = { targetBodyId: "body:rim", operation: "cut", plane: onXY(-7) } as const;
  const keyway = (y: number) =>
    primitiveStep("key", "box", { ...inRim, width: 3, depth: 3, height: 14, center: [0, y, 0] });
  const pattern = { kind: "circular", axis: worldAxis("Z"), count: 5, angle: 360 };
  const wheel = await showModel(
    sketchStep("ring", circles([40, 0, 5]), { kind: "plane", plane: "XZ", offset: 0 }),
    stepOf("revolve", "rim", {
      profile: { kind: "sketch", featureId: "ring" },
      axis: worldAxis("Z"),
      angle: 360,
      operation: "new",
    }),
    primitiveStep("hub", "cylinder", { plane: onXY(-7), radius: 10, height: 14 }),
    sketchStep("round", circles([0, 0, 3]), { kind: "plane", plane: "YZ", offset: 0 }),
    extrudeStep("spoke", "round", { distance: 40 }),
    stepOf("pattern", "spokes", { bodyIds: ["body:spoke"], pattern }),
  );
  // Takes in the hub, the spoke and whatever bodies the pattern made, without naming the copies
  // one by one.
  const tools = Object.keys(wheel.names()).filter((id) => id !== "rim");
  const bored = await wheel.with(
    stepOf("boolean", "whole", {
      operation: "union",
      targetBodyId: "body:rim",
      toolBodyIds: tools.map((id) => `body:${id}`),
    }),
    stepOf("fillet", "roots", { edges: [], rules: [{ kind: "concave", bodyId: "body:rim" }], radius: 1.5 }),
    primitiveStep("bore", "cylinder", { ...inRim, radius: 4, height: 14 }),
  );
  // A key 3 deep around y = 2.7 reaches 4.2, just 0.2 past the bore of radius 4. That leaves
  // hardly any wall for a bevel of 0.5.
  const narrow = await bored.with(keyway(2.7));
  const edges = [narrow.edge("rim", "bore:side", "hub:top")];
  expect((await narrow.failure(stepOf("chamfer", "c", { edges, distance: 0.5 }))).message).toContain("does not fit");
  // Around y = 6.9 the key lies from 5.4 to 8.4, clear of the bore and inside the hub of radius
  // 10. The cut works only if the refused bevel left the bored wheel as it was.
  await expect(bored.with(keyway(6.9))).resolves.toBeDefined();
});
