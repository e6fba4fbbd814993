/*
 * Calls the sketch methods of the agent API on small documents and checks the answers, the
 * refusals and what is stored afterwards. `openModel` sets up a document and hands out `call` and
 * a getter for the current features. Two large tables run one call for each row on the same
 * triangle: the first for calls that commit, the second for calls that must leave the document
 * alone. The tests after them mostly make several calls in a row, where later ones rely on the ids
 * and values of earlier ones.
 */
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { afterAll, beforeAll, expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { entityMap } from "#foundation/model/sketch/sketch.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";
import { scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";
import { aslantSketch } from "#test/support/sketch/edited-sketch.ts";
import { sketchingAgent } from "#test/support/sketch/sketching-agent.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { setBundledFontLoader } from "../fonts/load-font.ts";

/**
 * Features come through a function, since a committed edit puts a new list in the store and a
 * value taken here would show the document as it was at the start. Calls that leave out
 * `featureId` still reach "s"; a test that passes `featureId: undefined` sends the call without
 * one.
 */
async function openModel(features: readonly FeatureRecord[]) {
  const { state, call } = await sketchingAgent(features);
  return { call, features: () => state().features };
}

/** A triangle with one side of a given length, and a hole in it: free in 8 ways. */
const sketch = {
  ...sketchStep("s", { points: {} }),
  ...aslantSketch({
    points: { a: [0, 0], b: [20, 0], c: [20, 12], m: [15, 4] },
    curves: {
      ab: { kind: "line", a: "a", b: "b" },
      bc: { kind: "line", a: "b", b: "c" },
      ca: { kind: "line", a: "c", b: "a" },
      hole: { kind: "circle", center: "m", radius: 2 },
    },
    dimensions: { base: "distance ab = 20" },
  }),
};
const outline = ["ab", "bc", "ca"];

// `createRequire` looks the font up from this module, wherever the package is installed. The
// setter takes a function, so the file is read when a text asks for it and not here.
beforeAll(() => {
  const file = createRequire(import.meta.url).resolve("@fontsource/inter/files/inter-latin-400-normal.woff");
  setBundledFontLoader(() => readFile(file));
});
// Takes the loader away again, so that it does not outlast these tests.
afterAll(() => setBundledFontLoader(undefined));

/**
 * Stands for a list of `count` ids, whatever they are called: just the `length` is compared.
 */
const ids = (count: number) => ({ length: count });
/**
 * The first and third side are level, the second leans and the closing one is upright. Drawn open,
 * four points bring 8 freedoms and the level sides take 2, so the sketch goes from 8 to 14. Coming
 * back to the first point adds the upright side and gives 13. With `autoConstrain: false` nothing
 * is taken away, which gives 16.
 */
const quad = [
  [1, 2],
  [8, 2],
  [9, 7],
  [1, 7],
];
/**
 * A whole ellipse brings 5 freedoms: two for its centre, two radii and the angle. `dimension:
 * true` takes 2 of them, so 8 + 5 - 2 = 11. An arc from 20 to 250 has two ends more and comes to
 * 15, while 90 to 450 is a full turn and gives a closed ellipse again, with 13.
 */
const ellipse = { center: [1, 2], majorRadius: 7, minorRadius: 3, angle: 17 };
/**
 * A straight slot has 5 freedoms, two for each end and one for the width. Its dimensions take 2,
 * which gives 11, or 13 without them. Along an arc it has 6, and there the dimensions take just 1,
 * so 14 becomes 13.
 */
const slot = { start: [1, 2], end: [9, 5], width: 3 };
/**
 * A centre at a new place brings a point with 2 freedoms, hence 10 in the table. Naming a point,
 * leaving the centre out or giving the place of a corner that is already there brings none, hence
 * 8.
 */
const round = { mode: "circular", ids: outline, count: 5 };
/**
 * A row leaves one freedom more than the sketch had, 9 in place of 8, and a second direction adds
 * no further one. The `direction2` of [-6, -2] among the refusals is -2 times this direction, so
 * it counts as the same.
 */
const row = { ids: outline, count: 3, direction: [3, 1], spacing: 30 };

// Each row gives the method, its params, the freedoms left and further fields of the answer. The
// sketch starts with 8: four points and a radius make 9, and the length of `ab` takes one. A fully
// dimensioned shape stays at 8, and `disconnect` adds a point, hence 10. Deleting `base` and
// `hole` gives 8 + 1 - 3 = 6, since the centre goes with its circle. An offset of the loop brings
// three corners, 8 + 6 = 14; two single sides have four ends of their own, 8 + 8 = 16.
it.each<[method: string, params: object, dof: number, result?: object]>([
  [
    "addProfile",
    { profile: { kind: "rectangle", x: -3, y: 5, width: 7, height: -4, expressions: { width: "base / 2" } } },
    8,
    { shape: { kind: "rectangle", entityIds: ids(8), dimensions: { x: "d1", y: "d2", width: "d3", height: "d4" } } },
  ],
  [
    "addProfile",
    { profile: { kind: "rectangle", center: [-10, 0], width: 7, height: 4 } },
    8,
    { shape: { entityIds: ids(9), dimensions: { width: "d1", height: "d2", cx: "d3", cy: "d4" } } },
  ],
  [
    "addProfile",
    { profile: { kind: "rectangle", center: [0, 0], width: 7, height: 4 } },
    8,
    { shape: { entityIds: ids(8), dimensions: { width: "d1", height: "d2" } } },
  ],
  ["addProfile", { profile: { kind: "circle", cx: -3, cy: 5, radius: 4 } }, 8],
  ["addPolyline", { points: quad }, 14, { lineIds: ids(3) }],
  ["addPolyline", { points: quad, closed: true, autoConstrain: false }, 16, { lineIds: ids(4) }],
  // An outline that ends where it starts, though nobody calls it closed.
  ["addPolyline", { points: [...quad, ...quad.slice(0, 1)] }, 13, { lineIds: ids(4) }],
  // The first point again, and all in a line: one of three level sides follows from the others.
  [
    "addPolyline",
    {
      points: [
        [1, 2],
        [8, 2],
        [4, 2],
        [1, 2],
      ],
      closed: true,
    },
    12,
    { lineIds: ids(3) },
  ],
  ["addPolyline", { points: quad.slice(0, 2), closed: true }, 11, { lineIds: ids(1) }],
  ["addArc", { center: [1, 2], start: [4, 6], end: [-8, 3] }, 13, { entityIds: ["p1", "p2", "p3", "a1"] }],
  ["addConstraint", { kind: "perpendicular", refs: ["ab", "ca"] }, 7, { constraintId: "k1" }],
  ["addDimension", { kind: "angle", refs: ["ab", "bc"], expression: "3 * base" }, 7, { name: "d1", value: 60 }],
  ["addDimension", { kind: "radius", refs: ["hole"], value: 1, expression: "2,5 mm", name: "r" }, 7, { value: 2.5 }],
  ["setDimension", { dimension: "base", value: 25 }, 8, { dimensionId: "base", value: 25 }],
  ["deleteItems", { ids: ["base", "hole"] }, 6],
  ["addSpline", { points: quad }, 20, { pointIds: ids(4), handleIds: ids(2) }],
  // A drop: its ends meet in a point and stay together, where a closed spline would be round.
  ["addSpline", { points: [...quad, ...quad.slice(0, 1)] }, 20, { pointIds: ids(5) }],
  ["addSpline", { points: quad, closed: true, mode: "control" }, 16, { pointIds: ids(5), handleIds: [] }],
  ["addEllipse", { ...ellipse, dimension: true }, 11, { entityId: "e1", entityIds: ids(4) }],
  ["addEllipse", { ...ellipse, minorRadius: 7, arc: [90, 450] }, 13, { entityId: "e1" }],
  ["addEllipse", { ...ellipse, arc: [20, 250] }, 15, { entityId: "ea1", entityIds: ids(6) }],
  ["addSlot", slot, 11, { curveIds: ids(4), entityIds: ids(11) }],
  ["addSlot", { ...slot, dimension: false }, 13],
  ["addSlot", { ...slot, arcCenter: [-4, -5] }, 13, { curveIds: ids(4) }],
  ["addSlot", { ...slot, arcCenter: [-4, -5], clockwise: true, dimension: false }, 14],
  ["addPolygon", { center: [1, 2], radius: 9, angle: 17 }, 12, { lineIds: ids(6) }],
  ["addPolygon", { center: [1, 2], radius: 9, angle: 17, sides: 8, inscribed: false }, 12, { lineIds: ids(8) }],
  ["addText", { text: "Ho\n\t中", position: [1, 2], height: 9, angle: 17 }, 10, { missingCharacters: ["中"] }],
  ["mirror", { ids: ["ab", "hole"], axis: "ca" }, 8, { createdIds: ids(4) }],
  ["pattern", row, 9, { patternId: "pat1" }],
  ["pattern", { ...row, count2: 2, spacing2: 20 }, 9],
  ["pattern", { ...round, center: [-30, 7], count2: 3 }, 10],
  ["pattern", { ...round, centerPointId: "m", angle: 100 }, 8],
  ["pattern", { ...round, centerPointId: "origin" }, 8],
  ["pattern", round, 8],
  // Where a corner of the triangle is.
  ["pattern", { ...round, center: [13.7, -8.3] }, 8],
  // One loop, although two of its sides are named.
  ["offset", { ids: ["ab", "ca"], distance: 1 }, 14, { createdIds: ids(6) }],
  ["offset", { ids: ["ab", "ca"], distance: 1, single: true, side: "right" }, 16, { createdIds: ids(6) }],
  ["roundCorner", { point: "b", size: 2 }, 8, { createdIds: ids(4) }],
  ["roundCorner", { point: "b", size: 2, mode: "chamfer" }, 8],
  ["disconnect", { ids: ["b"] }, 10, { createdIds: ids(1) }],
  ["setReference", { dimension: "base" }, 9, { reference: true }],
  ["renameDimension", { dimension: "base", name: "width" }, 8, { dimensionId: "base", name: "width" }],
])("sketch.%s %j", async (method, params, dof, result = {}) => {
  // A new document for each row, so that ids such as "d1", "k1" and "p1" start afresh and no row
  // depends on another.
  const { call } = await openModel([sketch]);
  // The freedoms are compared in every row, so a constraint that is lost or added by mistake shows
  // even where a row names no further fields.
  expect(await call(`sketch.${method}`, params)).toMatchObject({ featureId: "s", committed: true, dof, ...result });
});

/**
 * Serves the refusals as a step that is no sketch, and as a body whose edges and faces cannot all
 * be projected because it comes after the sketch.
 */
const plate = extrudeStep("plate", "s", { distance: 3 });
/**
 * The expected error for params that fail a check. Rows with another code, or with just a part of
 * the message, write the object out.
 */
const invalid = (message: string): object => ({ code: "invalidParams", message });

// Fields that a row leaves out are not checked. Some numbers sit just past a limit: with
// `arcCenter` [1, 1] the start is 1 away from the centre, less than half the width of 3, so the
// slot would reach beyond its own centre. With `end` [1, 9] and `arcCenter` [1, -5] both ends lie
// in the same direction from the centre, and the arc has no length. The title cuts the params at
// 200 characters, since one row holds a text of a million letters.
it.each<[method: string, params: object, refusal: object]>([
  ["addArc", { featureId: undefined }, invalid("sketch.addArc: params.featureId: is required")],
  ["addArc", { ...slot, width: undefined, center: [0, 0], featureId: "gone" }, { code: "notFound" }],
  ["deleteItems", { ids: ["ab"], featureId: "plate" }, invalid('"Extrude plate" is a extrude, not a sketch')],
  [
    "addProfile",
    { profile: { kind: "rectangle", x: 1, width: 3, height: 4 } },
    invalid("A rectangle needs x and y (a corner) or center"),
  ],
  [
    "addProfile",
    { profile: { kind: "circle", cx: 1, cy: 3, radius: 4, expressions: { depth: "base" } } },
    { message: 'expressions.depth: this shape has no "depth" dimension', details: { roles: ["cx", "cy", "diameter"] } },
  ],
  [
    "addProfile",
    { profile: { kind: "circle", cx: 1, cy: 3, radius: 4, expressions: { cx: "-base" } } },
    { code: "sketchConflict", message: "d1 must be positive.", hint: expect.stringContaining("unsigned") },
  ],
  [
    "addConstraint",
    { kind: "coincident", refs: ["a", "z"] },
    { code: "invalidParams", details: { candidates: expect.arrayContaining([{ id: "ab", kind: "line" }]) } },
  ],
  ["addConstraint", { kind: "horizontal", refs: ["hole"] }, { hint: expect.stringContaining("refs of its own") }],
  [
    "addConstraint",
    { kind: "parallel", refs: ["a", "b"] },
    { code: "sketchConflict", details: { status: "invalid", committed: false } },
  ],
  [
    "addDimension",
    { kind: "distance", refs: ["a", "b"], value: 21 },
    {
      code: "sketchConflict",
      message: "Over-constrained — these constraints conflict: base, d1.",
      details: { status: "overconstrained", conflicting: ["base", "m1"], redundant: [], committed: false },
    },
  ],
  ["addDimension", { kind: "radius", refs: ["hole"] }, invalid("sketch.addDimension: params.value: is required")],
  [
    "addDimension",
    { kind: "radius", refs: ["hole"], value: 1, name: "base" },
    invalid('Dimension name "base" is already used in this sketch'),
  ],
  ["setDimension", { dimension: "d9", value: 3 }, { code: "notFound", details: { candidates: [{ name: "base" }] } }],
  ["deleteItems", { ids: ["ab", "nope", "no"] }, { code: "notFound", message: 'No sketch item "nope"' }],
  ["addEllipse", { ...ellipse, minorRadius: 8 }, invalid("minorRadius must not exceed majorRadius")],
  ["addSlot", { ...slot, end: slot.start }, invalid("start and end must differ")],
  ["addSlot", { ...slot, arcCenter: [1, 1] }, invalid("The slot is wider than its arc radius")],
  ["addSlot", { ...slot, end: [1, 9], arcCenter: [1, -5] }, invalid("start and end must differ")],
  ["addText", { text: "\n\t", position: [1, 2], height: 3 }, invalid("text: expected a non-empty string")],
  ["addText", { text: "A".repeat(1e6), position: [1, 2], height: 3 }, invalid("text: at most 1000 characters")],
  ["addText", { text: "A", position: [1, 2], height: 3, font: "comic" }, invalid('Unknown font "comic"')],
  ["mirror", { ids: ["ab"], axis: "hole" }, invalid("Nothing to mirror: give curve/point ids and a line id as axis")],
  ["mirror", { ids: ["ab", "nope"], axis: "ca" }, { code: "notFound", message: 'No sketch item "nope"' }],
  [
    "pattern",
    { ids: outline, count: 5, center: [0, 0], angle: 360 },
    { ...invalid("spacing: expected a number above 0"), hint: expect.stringContaining('"circular"') },
  ],
  [
    "pattern",
    { ...row, count2: 2, spacing2: 3, direction2: [-6, -2] },
    invalid("Nothing to pattern: give curve or point ids and two different directions (at most 400 instances)"),
  ],
  ["pattern", { ...round, centerPointId: "nope" }, { code: "notFound", message: 'No point "nope" in this sketch' }],
  ["editPattern", { patternId: "pat1" }, invalid("Give count, count2 or angle")],
  ["editPattern", { patternId: "pat1", count: 3 }, { code: "notFound", message: 'No pattern "pat1" in this sketch' }],
  ["offset", { ids: ["ab", "m"], distance: 1 }, invalid('"m" is no curve that can be offset')],
  ["offset", { ids: ["hole"], distance: 3, side: "inside" }, { hint: "Use a smaller distance or the other side." }],
  ["roundCorner", { point: "b", size: 90 }, { code: "invalidParams", message: expect.stringContaining("Too large") }],
  ["roundCorner", { point: "nope", size: 2 }, { code: "notFound", message: 'No sketch item "nope"' }],
  ["disconnect", { ids: ["m"] }, { code: "invalidParams" }],
  ["project", {}, invalid('Give "edge" or "face"')],
  ["project", { edge: { bodyId: "body:plate", select: "|Z and >X" } }, { message: expect.stringContaining("a point") }],
  ["project", { edge: { bodyId: "body:plate", select: "|Z" } }, { code: "referenceNotFound" }],
  [
    "project",
    { face: { bodyId: "body:plate", select: ">Z" } },
    { message: expect.stringContaining("after this sketch"), hint: expect.stringContaining("new sketch") },
  ],
  ["unlinkProjection", { ids: ["ab"] }, { code: "notFound" }],
  ["setReference", { dimension: "d9" }, { code: "notFound", message: 'No dimension "d9" in this sketch' }],
  ["renameDimension", { dimension: "base", name: "2x" }, { code: "invalidParams" }],
])("refuses sketch.%s %.200j and changes nothing", async (method, params, refusal) => {
  const { call, features } = await openModel([sketch, plate]);
  const before = features();
  // `call` resolves with the fields of the error instead of rejecting, so refusals are compared
  // like answers.
  expect(await call(`sketch.${method}`, params)).toMatchObject(refusal);
  // `toBe` asks for the very same list, so a refused call that stored an equal copy would fail as
  // well.
  expect(features()).toBe(before);
});

it("tells why ends that are only held together make no corner", async () => {
  // Starting empty makes the ids known: the polyline gets "p1" and "p2", then the arc gets "p3" as
  // centre, "p4" as start and "p5" as end.
  const { call } = await openModel([sketchStep("s", { points: {} })]);
  await call("sketch.addPolyline", {
    points: [
      [0, 0],
      [20, 0],
    ],
  });
  await call("sketch.addArc", { center: [20, 10], start: [20, 0], end: [30, 10] });
  // Both points lie at [20, 0] already. The constraint holds them there but does not make them
  // one, so each still has a single curve.
  await call("sketch.addConstraint", { kind: "coincident", refs: ["p2", "p4"] });
  // The hint names the point that was asked for first and then its partner, the end of the line.
  expect(await call("sketch.roundCorner", { point: "p4", size: 2 })).toMatchObject({
    code: "invalidParams",
    hint: expect.stringContaining('"p4" and "p2" are two points'),
  });
});

// The second value tells whether the letters run along the first axis of the sketch (1) or against
// it (-1), which depends on the side from which the face is seen.
it.each([
  ["<Y", 1],
  [">Y", -1],
  ["<X", -1],
  ["<Z", -1],
])("writes text that reads from outside on the face %s", async (select, along) => {
  const ground = sketchStep("ground", rectangle([0, 0], 20, 10));
  const { call } = await openModel([ground, extrudeStep("plate", "ground"), sketchStep("s", { points: {} })]);
  // Moves the empty sketch onto the face before the text is written, as the direction of writing
  // is chosen for the face that the sketch lies on.
  await call("feature.edit", { params: { plane: { kind: "face", face: { bodyId: "body:plate", select } } } });
  // `Object` hands back the answer itself but typed as `any`, so its fields can be read without a
  // check.
  const { regions } = Object(await call("sketch.addText", { text: "I", position: [0, 0], height: 3 }));
  expect(regions).toMatchObject([{ sample: [expect.any(Number), expect.any(Number)] }]);
  // The text starts at x = 0, so the sign of a point inside the letter gives the direction of
  // writing.
  expect(Math.sign(regions[0].sample[0])).toBe(along);
});

it("lets steps on all letters of a text follow when other entities are written", async () => {
  // "other" is there just to have the API write a second text, whose entities are then put into
  // "s".
  const { call, features } = await openModel(["s", "other"].map((id) => sketchStep(id, { points: {} })));
  const write = async (featureId: string, text: string) => {
    const { regions } = Object(await call("sketch.addText", { featureId, text, position: [0, 0], height: 9 }));
    const { params } = Object(await call("feature.get", { featureId }));
    return { keys: regions.map(({ key }: { readonly key: string }) => key), entities: params.entities };
  };
  // The elements are awaited in order, so "AB" is finished before "TEE" begins. The region keys
  // are taken from the first and the entities from the second.
  const [{ keys }, { entities }] = [await write("s", "AB"), await write("other", "TEE")];
  const profile = { kind: "sketch", featureId: "s", regions: keys };
  // The extrude names each region of "AB", which makes it a step on the whole text and not on
  // certain letters.
  await call("feature.create", { featureId: undefined, kind: "extrude", params: { profile, distance: 2 } });
  expect(await call("feature.edit", { params: { entities } })).toMatchObject({
    errors: NO_ENTRIES,
    warnings: NO_ENTRIES,
  });
  // "TEE" has three letters, and the step now names three regions, so it followed the text as a
  // whole without an error or a warning.
  expect(features().at(-1)).toMatchObject({ profile: { regions: ["t1.0", "t1.2", "t1.1"] } });
});

it("draws the letters of a text that is given other words", async () => {
  const { call, features } = await openModel([sketchStep("s", { points: {} })]);
  const { regions } = Object(await call("sketch.addText", { text: "I", position: [0, 0], height: 9 }));
  expect(regions).toHaveLength(1);
  const { params } = Object(await call("feature.get", {}));
  // The anchor point is stored before its text. Spreading the text entity keeps its id and its
  // place, and just the words change.
  const [anchor, text] = params.entities;
  expect(await call("feature.edit", { params: { entities: [anchor, { ...text, text: "LIT" }] } })).toMatchObject({
    committed: true,
  });
  // Each of the three letters is one closed outline, so the stored sketch must give three profiles
  // where "I" gave one.
  expect(features().filter(isSketchFeature).flatMap(sketchProfiles)).toHaveLength(3);
});

it("changes patterns that it made", async () => {
  const { call } = await openModel([sketch]);
  await call("sketch.pattern", row);
  // Turns about the corner `a`, which is there already, so it adds no freedom: the row brought the
  // sketch to 9, and both edits below must leave it at 9.
  await call("sketch.pattern", { ...round, ids: ["hole"], centerPointId: "a" });
  const edit = (patternId: string, changes: object) => call("sketch.editPattern", { patternId, ...changes });
  const copies = { created: expect.objectContaining(ids(23)) };
  expect(await edit("pat1", { count: 5 })).toMatchObject({ dof: 9, pattern: { count: 5, ...copies } });
  expect(await edit("pat2", { angle: 90 })).toMatchObject({ dof: 9, pattern: { count: 5, angle: 90 } });
  // A change is refused when the pattern has nothing that it could apply to: a row has no angle,
  // and a round pattern made without `count2` has no second count.
  expect(await edit("pat1", { angle: 90 })).toMatchObject(invalid("This pattern has no angle."));
  expect(await edit("pat2", { count2: 3 })).toMatchObject(invalid("This pattern has one direction."));
});

it("keeps the copies of a pattern in their row while the source grows", async () => {
  const { call } = await openModel([sketchStep("s", { points: {} })]);
  // The height of a rectangle drawn by its centre becomes dimension "d2", which is changed below.
  await call("sketch.addProfile", { profile: { kind: "rectangle", center: [-7, 0], width: 1, height: 30 } });
  // With 60 between the rows the copies stay apart even at the later height of 44, so there are
  // still four regions to count.
  await call("sketch.pattern", { ids: ["l1", "l2", "l3", "l4"], count: 2, spacing: 14, count2: 2, spacing2: 60 });
  // The height grows from 30 to 44, which moves the upper and lower side by 7 each while the
  // middle stays.
  await call("sketch.setDimension", { dimension: "d2", value: 44 });
  const [{ regions }] = Object(await call("sketches.list", {}));
  const places = regions.map(({ sample }: { sample: readonly number[] }) => sample.map(Math.round).join());
  // The source is at -7,0, and the copies are 14 across and 60 up from it. Any shift of the copies
  // by the growth of the source would show in these numbers.
  expect(places.toSorted()).toEqual(["-7,0", "-7,60", "7,0", "7,60"]);
});

it("keeps formulas right while their dimensions change", async () => {
  // The plate reads the dimension from outside the sketch, through the name of the step: 20 / 2 =
  // 10 at the start.
  const { call } = await openModel([sketch, { ...plate, distance: 10, distanceExpression: "Sketchs.base / 2" }]);
  const hole = { kind: "diameter", refs: ["hole"], expression: "base / 4", name: "bore" };
  expect(await call("sketch.addDimension", hole)).toMatchObject({ value: 5 });
  // Two formulas depend on this value: the bore becomes 30 / 4 = 7.5 and the plate 30 / 2 = 15.
  expect(await call("sketch.setDimension", { dimension: "base", expression: "30 mm" })).toMatchObject({ value: 30 });
  // Renaming has to rewrite both formulas, the one in the sketch and the one in the extrude, and
  // may not change their values.
  await call("sketch.renameDimension", { dimension: "base", name: "width" });
  expect(await call("sketches.list", {})).toMatchObject([
    {
      dimensions: [
        { name: "width", value: 30 },
        { name: "bore", value: 7.5, expression: "width / 4" },
      ],
    },
  ]);
  expect(await call("feature.get", { featureId: "plate" })).toMatchObject({
    params: { distance: 15, distanceExpression: "Sketchs.width / 2" },
  });

  expect(await call("sketch.setReference", { dimension: "width" })).toMatchObject({ code: "sketchConflict" });
  // As a reference the bore keeps its 7.5 but is measured from now on, which is why setting it to
  // 3 is refused next.
  expect(await call("sketch.setReference", { dimension: "bore" })).toMatchObject({ value: 7.5 });
  expect(await call("sketch.setDimension", { dimension: "bore", value: 3 })).toMatchObject({
    message: "bore is a reference dimension; it follows the geometry",
  });
  await call("sketch.setReference", { dimension: "bore", reference: false });
  expect(await call("sketches.list", {})).toMatchObject([
    { dimensions: [{}, expect.not.objectContaining({ driven: true, expression: "width / 4" })] },
  ]);
});

it("keeps projected geometry on its source, until it is unlinked", async () => {
  const ground = sketchStep("ground", rectangle([0, 0], 20, 10));
  const { call, features } = await openModel([ground, extrudeStep("plate", "ground"), sketchStep("s", { points: {} })]);
  // Measures the line as the document stores it. `sketches.list` can already show it elsewhere,
  // because the stored sketch catches up with its source at the next edit.
  const storedLength = (): number | undefined => {
    const entities = features()
      .filter(isSketchFeature)
      .flatMap((feature) => (feature.id === "s" ? feature.entities : []));
    return measureSketchDimension(entityMap({ entities }), "distance", ["l1"]);
  };
  const edge = { bodyId: "body:plate", select: "|X and <Y and >Z" };
  const face = { bodyId: "body:plate", select: ">Z" };
  // With both an edge and a face given, the answer holds the one line of the edge. It is tied to
  // its source and has no freedom of its own.
  expect(await call("sketch.project", { edge, face })).toMatchObject({ projectionId: "j1", entityIds: ["l1"], dof: 0 });
  // The whole upper face this time, 20 by 10, and as real lines, so it bounds a region with an
  // area of 200.
  expect(await call("sketch.project", { face, construction: false })).toMatchObject({
    projectionId: "j2",
    entityIds: ids(4),
    regions: [{ area: 200, center: null }],
  });

  // Lengthens the plate by an edit of another sketch. The stored line stays 20 long, while the
  // list shows an end at x = 30.
  await call("sketch.addDimension", { featureId: "ground", kind: "distance", refs: ["line0"], value: 30 });
  expect(storedLength()).toBeCloseTo(20);
  // The other end of the edge is on an axis.
  const moved = expect.objectContaining({ x: expect.closeTo(30) });
  expect(await call("sketches.list", { featureId: "s" })).toMatchObject([
    { entities: expect.arrayContaining([moved]) },
  ]);
  // This edit has nothing to do with the projection, but an edit first brings the sketch up to its
  // sources and then stores it, so the line is 30 long afterwards.
  await call("sketch.addProfile", { profile: { kind: "circle", cx: 10, cy: 5, radius: 1 } });
  expect(storedLength()).toBeCloseTo(30);
  expect(await call("sketches.list", {})).toMatchObject([
    { projections: ids(2), regions: [{ holes: 0 }, { holes: 1, center: [expect.any(Number), expect.any(Number), 0] }] },
  ]);
  // The line itself stays. Its two ends can move again, 2 × 2 = 4, and the circle adds nothing, as
  // its dimensions hold it fully.
  const unlinked = { unlinked: ["j1"], entityIds: ["l1"], dof: 4 };
  expect(await call("sketch.unlinkProjection", { ids: ["l1"] })).toMatchObject(unlinked);
});

it("takes a drawing with projected lines along with its face, as any other", async () => {
  const { call } = await openModel([sketchStep("ground", rectangle([0, 0], 20, 10)), extrudeStep("plate", "ground")]);
  const plane = { kind: "face", face: { bodyId: "body:plate", select: ">Z" } };
  const profiles = [{ kind: "circle", cx: 6, cy: 4, radius: 1 }];
  const { featureId } = Object(
    await call("feature.create", { featureId: undefined, kind: "sketch", params: { plane, profiles } }),
  );
  // Adds lines that are tied to the same face that the sketch lies on, so both the plane and the
  // lines have to follow the plate.
  await call("sketch.project", { featureId, face: plane.face });
  // Draws the plate again at another x and returns where the frame of the sketch begins.
  const placeWithPlateAt = async (x: number): Promise<unknown> => {
    const moved = { kind: "rectangle", x, y: 0, width: 20, height: 10 };
    await call("feature.edit", { featureId: "ground", params: { profiles: [moved] } });
    const [{ frame }] = Object(await call("sketches.list", { featureId }));
    return frame.origin[0];
  };
  expect(await placeWithPlateAt(7.5)).toBeCloseTo(7.5);
  // The second move starts from a plate that was moved before. Getting 15.3 and not 7.5 + 15.3 =
  // 22.8 shows that the moves do not add up.
  expect(await placeWithPlateAt(15.3)).toBeCloseTo(15.3);
});

it("draws a sketch anew that held projected lines or a pattern", async () => {
  const ground = sketchStep("ground", rectangle([0, 0], 20, 10));
  const { call } = await openModel([ground, extrudeStep("plate", "ground"), sketchStep("s", { points: {} })]);
  // Replaces the whole drawing of the sketch, where `sketch.addProfile` would add to it.
  const draw = (...profiles: readonly object[]) => call("feature.edit", { params: { profiles } });
  const drawn = async () => Object(await call("feature.get", {})).params;

  await call("sketch.project", { face: { bodyId: "body:plate", select: ">Z" } });
  expect(await drawn()).toHaveProperty("projections");
  // The new rectangle must not stay tied to the face: it is held by its own dimensions alone, and
  // the record of the projection is gone.
  expect(await draw({ kind: "rectangle", center: [0, 0], width: 6, height: 4 })).toMatchObject({
    dof: 0,
    errors: NO_ENTRIES,
  });
  expect(await drawn()).not.toHaveProperty("projections");

  const discs = [5, 10, 15].map((cx) => ({ kind: "circle", cx, cy: 0, radius: 1 }));
  // Draws one disc first, which becomes "c1" and is the source of the round pattern.
  expect(await draw(...discs.slice(0, 1))).toMatchObject({ dof: 0 });
  await call("sketch.pattern", { mode: "circular", ids: ["c1"], count: 3 });
  expect(await drawn()).toHaveProperty("patterns");
  // The discs are now drawn one by one, so the former pattern must not stay on record and claim
  // them as its copies.
  expect(await draw(...discs)).toMatchObject({ dof: 0 });
  expect(await drawn()).not.toHaveProperty("patterns");
});

it("lets a step find its region again that was drawn anew", async () => {
  // The key is made of the ids of the sides, so new sides that bring back the same ids make the
  // region known again.
  const profile = { kind: "sketch", featureId: "s", regions: ["ab+bc+ca"] } as const;
  const { call } = await openModel([sketch, extrudeStep("plate", "s", { profile })]);
  // Read from the sketch, because `aslantSketch` does not leave the points where they were written
  // above. The first three are the corners; the fourth is the centre of the hole.
  const corners = sketch.entities.flatMap((entity) => (entity.kind === "point" ? [[entity.x, entity.y]] : []));
  // With two regions left none of them is an obvious replacement.
  await call("sketch.addProfile", { profile: { kind: "circle", cx: -30, cy: 0, radius: 4 } });
  // The deletion is committed although the plate loses its region; the answer reports that as an
  // error of the step.
  expect(await call("sketch.deleteItems", { ids: outline })).toMatchObject({ errors: { plate: expect.any(String) } });
  // Lines drawn in the old places take the old ids, and the plate recovers by itself. Its volume
  // is the height of 10 times the triangle, 20 × 12 / 2 = 120, less the hole of radius 2, which is
  // 4π.
  expect(await call("sketch.addPolyline", { points: corners.slice(0, 3), closed: true })).toMatchObject({
    lineIds: ["ab", "bc", "ca"],
    errors: NO_ENTRIES,
    bodies: [{ volume: expect.closeTo(10 * (120 - 4 * Math.PI), 3) }],
  });
});

it("lists sketches with their use, and those that steps copied", async () => {
  const other = sketchStep("other", { points: {} });
  // "s" is used just by a suppressed extrude and so counts as not consumed, while "pad" consumes
  // "other".
  const document = await openDocument([sketch, other, { ...plate, suppressed: true }, extrudeStep("pad", "other")]);
  // Adds two sketches that no feature of the document holds, as a step that copies sketches would.
  // The id of the first begins with "pad", which is a step here; "gone" is none.
  document.kernel.evaluateSteps = (features) => {
    const made = scriptedResult(features);
    const frame = { origin: [0, 0, 5], u: [1, 0, 0], v: [0, 1, 0], normal: [0, 0, 1] } as const;
    const profiles = [{ key: "c1", outline: [], holes: [], triangles: [], center: [1, 2, 3], area: 7 }] as const;
    const copies = ["pad:sketch:0", "gone:sketch:1"].map((featureId) => ({ featureId, frame, profiles, curves: [] }));
    return { ...made, sketches: [...made.sketches, ...copies], errors: { other: "Lost" } };
  };
  // The copy is named after its step as it is called now, and its number counts from one:
  // "pad:sketch:0" becomes "Pad sketch 1". Without a step the name begins with "Mirror" and
  // `derivedFrom` is null.
  document.store.getState().renameFeature("pad", "Pad");
  document.store.getState().setSuppressed("other", true);
  const client = new ApiClient(document);
  const copy = { frame: { origin: [0, 0, 5] }, regions: [{ key: "c1", area: 7, center: [1, 2, 3] }] };
  expect(await client.call("sketches.list")).toMatchObject([
    {
      featureId: "s",
      consumed: false,
      frame: {},
      patterns: [],
      regions: [{ holes: 1 }, { key: "hole", center: null }],
    },
    { featureId: "other", consumed: true, frame: null, error: "Lost" },
    { ...copy, featureId: "pad:sketch:0", name: "Pad sketch 1", derivedFrom: "pad" },
    { ...copy, featureId: "gone:sketch:1", name: "Mirror sketch 2", derivedFrom: null },
  ]);
  expect(await client.call("sketches.list", { featureId: "pad:sketch:0" })).toMatchObject([copy]);
  // "pad" is a step but no sketch. The refusal lists the ids that can be asked for, copies
  // included.
  expect(await client.call("sketches.list", { featureId: "pad" })).toMatchObject({
    code: "notFound",
    details: { candidates: ["s", "other", "pad:sketch:0", "gone:sketch:1"] },
  });
  expect(await client.call("sketch.fonts")).toEqual([{ id: "inter", label: "Inter", source: "bundled" }]);
});

const line = (a: string, b: string) => ({ kind: "line", a, b }) as const;

// Both constraints hold from the start: `ab` and `cd` are level, and `bc` and `da` are each √(8² +
// 20²) ≈ 21.54 long. Both orders are tried, so that the outcome does not rest on which comes
// first.
it.each([
  ["equal bc da", "parallel ab cd"],
  ["parallel ab cd", "equal bc da"],
])("makes a rectangle of a trapezoid with %s and %s", async (...constraints) => {
  const trapezoid = aslantSketch({
    points: { a: [0, 0], b: [40, 0], c: [32, 20], d: [8, 20] },
    curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
    constraints,
  });
  const { call } = await openModel([{ ...sketchStep("s", { points: {} }), ...trapezoid }]);
  const square = (refs: readonly string[]) => call("sketch.addConstraint", { kind: "perpendicular", refs });
  // Four corners have 8 freedoms; the two constraints and this right angle leave 5, which are
  // place, turn, width and height of a rectangle.
  expect(await square(["ab", "da"])).toMatchObject({ committed: true, dof: 5 });
  // With `da` square to `ab`, the parallels are as far apart as `da` is long. `bc` has the same
  // length and so must be square to them too; a second right angle says nothing new and is
  // refused.
  expect(await square(["bc", "cd"])).toMatchObject({ code: "sketchConflict" });
});
