/*
 * Checks how steps are made from client params and changed by them, against bodies that a kernel
 * session computes. "created" and "edited" only derive the record of a step; "create" and "edit"
 * also evaluate the whole list of steps again, so that selectors in the next step find current
 * geometry. The cases share a base of four steps that is built once before the tests and not
 * reassigned after that. Expected volumes follow by hand from the cube of 20 mm, and refusals are
 * compared by code, message, hint and details.
 */
import { beforeAll, describe, expect, it, test } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { refusalOf } from "#test/support/program/refusal-of.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { agentApiModule } from "../agent-api-module.ts";

import { createFeatureFromParams } from "./create-feature.ts";
import { editFeatureFromParams } from "./edit-feature.ts";
import type { FeatureParams } from "./feature-params.ts";

/**
 * Opened while the module loads and shared by all tests here; each evaluation gets its full list
 * of steps.
 */
const session = await openKernelSession();

/**
 * Features and evaluation belong together: the evaluation is what selectors and body ids get
 * resolved against. Tests that only look at a stored record pair longer lists with the evaluation
 * of the base.
 */
interface Model {
  readonly features: readonly FeatureRecord[];
  readonly evaluation: EvaluationResult;
}

/**
 * The one document parameter that formulas here can read: "15 * wall" gives 30, and "wall * 2"
 * gives 4.
 */
const paramValues = new Map([["wall", 2]]);

async function rebuild(features: readonly FeatureRecord[]): Promise<Model> {
  const evaluation = await session.evaluate(features);
  // A step that fails to build ends the test here, before a volume is compared with that of a body
  // left unchanged.
  expect(evaluation.errors).toEqual({});
  return { features, evaluation };
}

const created = (kind: string, params: FeatureParams, model: Model): FeatureRecord => {
  // The id counts the steps, so the base gets feature-sketch-1, feature-extrude-2,
  // feature-sketch-3 and feature-extrude-4. Body ids and face keys below contain these ids, so
  // another order of steps in the base breaks them.
  const id = `feature-${kind}-${model.features.length + 1}`;
  // The name equals the id, which is why formulas reach the first sketch as "featuresketch1".
  return createFeatureFromParams({ id, name: id, kind, params, paramValues, ...model }).feature;
};
const create = (model: Model, kind: string, params: FeatureParams): Promise<Model> =>
  rebuild([...model.features, created(kind, params, model)]);

/**
 * Changes the last step unless an index is given. The step gets the model as it stands, with its
 * own result already in the evaluation, so its references may name geometry that it has itself
 * consumed.
 */
const edited = (model: Model, params: FeatureParams, index = model.features.length - 1): FeatureRecord => {
  const existing = model.features[index];
  if (!existing) throw new Error("There is no such step");
  return editFeatureFromParams({ existing, params, paramValues, ...model }).feature;
};
/**
 * Replaces the last step only, the same one that "edited" picks by default; the steps before it
 * stay as they are.
 */
const edit = (model: Model, params: FeatureParams): Promise<Model> =>
  rebuild([...model.features.slice(0, -1), edited(model, params)]);

const BLOCK = "body:feature-extrude-2";
const PEG = "body:feature-extrude-4";
const on = (select: string) => ({ bodyId: BLOCK, select });

/** A cube of 20 mm at the origin, and a peg through it that is 30 mm long. */
let base: Model;
// The steps are made one after the other, since each extrusion looks up its sketch among the
// features that came before. Registration precedes the first of them.
beforeAll(async () => {
  registerDocumentModel();
  installModules([agentApiModule]);
  const square = { kind: "rectangle", x: 0, y: 0, width: 20, height: 20 };
  base = await create({ features: [], evaluation: EMPTY_EVALUATION }, "sketch", { plane: "XY", profiles: [square] });
  base = await create(base, "extrude", { profile: { kind: "sketch", featureId: "feature-sketch-1" }, distance: 20 });
  // The disc lies wholly inside the square, 5 mm from each side, so cube and peg share a cylinder
  // of 25π × 20 = 500π mm³.
  const disc = { kind: "circle", cx: 10, cy: 10, radius: 5 };
  base = await create(base, "sketch", { plane: "XY", profiles: [disc] });
  // The formula gives 15 × 2 = 30, so the peg stands out 10 mm above the cube. Later tests rely on
  // this step having both a number and a formula.
  base = await create(base, "extrude", {
    profile: { kind: "sketch", featureId: "feature-sketch-3" },
    distanceExpression: "15 * wall",
  });
});

/**
 * A missing body gives undefined, on which the matchers fail. The volume is rounded because kernel
 * results and expected values such as 500π differ in their last digits.
 */
const bodyOf = ({ evaluation }: Model, id = BLOCK) => {
  const body = evaluation.bodies.find((candidate) => candidate.id === id);
  return body && { ...body, volume: rounded(body.volume) };
};
const edgesOf = (model: Model): readonly string[] => bodyOf(model)?.edges.map(({ key }) => key) ?? [];
/**
 * A rounded corner loses a square of r² less a quarter disc of πr²/4. Four of them lose (4 − π)r²
 * over the height of 20 mm, which for r = 2 is about 68.7 of 8000.
 */
const withoutCorners = (radius: number): number => 8000 - (4 - Math.PI) * radius * radius * 20;

it("no longer names the preset of a hole that gets another size", () => {
  const bore = { face: on("+Z"), placements: [{ kind: "point", u: 3, v: 3 }], diameter: 3.4, preset: "M3 clearance" };
  // The hole is only added to the list and not evaluated, as the test looks at stored fields
  // alone.
  const drilled = { ...base, features: [...base.features, created("hole", bore, base)] };
  expect(edited(drilled, { holeType: "countersink", countersinkDiameter: 7 })).toHaveProperty("preset", "M3 clearance");
  // The client sends all fields back, the old preset among them, with 4.5 in place of 3.4. The
  // preset goes although it was given, because it names the former size; in the next case a
  // different preset comes with the new size and stays.
  expect(edited(drilled, { ...bore, diameter: 4.5 })).not.toHaveProperty("preset");
  expect(edited(drilled, { diameter: 4.5, preset: "M4 clearance" })).toHaveProperty("preset", "M4 clearance");
});

// Each row gives what the block is after the step is made and again after it is edited. The
// extrusion adds 20 × 20 × 5 to reach 10000, then cuts as much for 6000. One chamfered edge loses
// 2 × 2 / 2 × 20 = 40, with a second distance of 4 it loses 80. The shell is open at the top: 8000
// − 16 × 16 × 18 = 3392, and with walls of 1 mm 8000 − 18 × 18 × 19 = 1844. Fields that a change
// leaves out, such as dx or the styled faces, must survive it.
it.each<[kind: string, params: FeatureParams, made: object, change: FeatureParams, changed: object]>([
  [
    "extrude",
    { profile: { kind: "face", face: on(">Z") }, distance: 5 },
    { volume: 10_000 },
    { distance: -5 },
    { volume: 6000 },
  ],
  [
    "fillet",
    { edges: [on("|Z")], radius: 2 },
    { volume: rounded(withoutCorners(2)) },
    { radiusExpression: "wall * 2" },
    { volume: rounded(withoutCorners(4)) },
  ],
  [
    "chamfer",
    { edges: [on("|Z and >X and >Y")], distance: 2 },
    { volume: 7960 },
    { mode: "twoDistances", distance2: 4 },
    { volume: 7920 },
  ],
  ["shell", { faces: [on(">Z")], thickness: 2 }, { volume: 3392 }, { thickness: 1 }, { volume: 1844 }],
  [
    "boolean",
    { operation: "subtract", targetBodyId: BLOCK, toolBodyIds: [PEG] },
    { volume: rounded(8000 - 500 * Math.PI) },
    { operation: "intersect" },
    { volume: rounded(500 * Math.PI) },
  ],
  ["move", { bodyId: BLOCK, dx: 5 }, { min: [5, 0, 0] }, { dz: 3 }, { min: [5, 0, 3] }],
  [
    "setAppearance",
    { bodyId: BLOCK, color: "#ff0000", faces: [{ face: on(">Z"), color: "#00ff00" }] },
    { color: "#ff0000", faceStyles: { "feature-extrude-2:end:0": { color: "#00ff00" } } },
    { color: "#0000ff" },
    { color: "#0000ff", faceStyles: { "feature-extrude-2:end:0": { color: "#00ff00" } } },
  ],
])("makes and edits a step of the kind %s", async (kind, params, made, change, changed) => {
  // Starts from the base, not from the row before, so rows don't depend on their order.
  const model = await create(base, kind, params);
  expect(bodyOf(model)).toMatchObject(made);
  expect(bodyOf(await edit(model, change))).toMatchObject(changed);
});

// Covers what is filled in or derived: a plane written as "XZ" becomes a full reference, absent
// offsets of a move become 0, and the shell takes its body from its faces. Its three selectors
// give two faces, since ">Z" and "+Z" both find the top. Arrays must match in length, so [{}, {}]
// stands for exactly two entries.
test.each<[kind: string, params: FeatureParams, stored: object]>([
  ["sketch", { plane: "XZ" }, { plane: { kind: "plane", plane: "XZ", offset: 0 }, entities: [], dimensions: [] }],
  ["sketch", { plane: { kind: "face", face: on(">Z") } }, { plane: { face: { key: "feature-extrude-2:end:0" } } }],
  ["move", { bodyId: BLOCK }, { dx: 0, dy: 0, dz: 0 }],
  ["shell", { faces: [on(">Z"), on("+Z"), on("+X")], thickness: 1 }, { bodyId: BLOCK, faces: [{}, {}] }],
  ["fillet", { edges: [on(">Z and |X")], radius: 1, sizeMode: "chord" }, { edges: [{}, {}], sizeMode: "chord" }],
  ["importStep", { data: "QQ==", fileName: "a.step" }, { fileName: "a.step" }],
  ["meshSolid", { data: "QQ==", fileName: "a.stl", triangles: 4 }, { triangles: 4 }],
])("stores a new %s of %j", (kind, params, stored) => {
  // Nothing is evaluated here, so the imported data needn't build a body.
  expect(created(kind, params, base)).toMatchObject({ kind, suppressed: false, ...stored });
});

describe("an edit", () => {
  it("replaces a formula by a number, and leaves other formulas alone", async () => {
    expect(base.features[3]).toMatchObject({ distance: 30, distanceExpression: "15 * wall" });
    expect(edited(base, { symmetric: true })).toMatchObject({ distance: 30, distanceExpression: "15 * wall" });
    // Inches are converted to millimetres: 2 + 12.7 = 14.7.
    expect(edited(base, { distanceExpression: "wall + 1/2 in" })).toMatchObject({ distance: 14.7 });
    const plain = edited(base, { distance: 25 });
    // The formula has to be gone, not just undefined, hence the test with "in". Were it to stay,
    // the step would hold a number and a formula that disagree.
    expect([plain.distance, "distanceExpression" in plain]).toEqual([25, false]);
  });

  it("takes options that are set back to neutral off the step", async () => {
    // "auto" is neutral and is dropped as soon as the step is made, while "chord" is stored until
    // the edit sets it back to "radius".
    const chord = await create(base, "fillet", { edges: [on("|Z")], radius: 1, sizeMode: "chord", overflow: "auto" });
    expect(chord.features.at(-1)).not.toHaveProperty("overflow");
    expect(edited(chord, { sizeMode: "radius" })).not.toHaveProperty("sizeMode");
  });

  // Some fields exclude each other, such as the axis and the plane of a mirror. Each row lists the
  // stored fields that must go when the change gives a rival; the second mirror row changes
  // something unrelated and loses none.
  it.each<[kind: string, params: FeatureParams, change: FeatureParams, overruled: readonly string[]]>([
    ["mirror", { bodyIds: [BLOCK], axis: { kind: "world", axis: "Z" } }, { plane: "XY" }, ["axis"]],
    ["mirror", { bodyIds: [BLOCK], axis: { kind: "world", axis: "Z" } }, { keepOriginal: false }, []],
    [
      "split",
      { bodyId: BLOCK, profile: { kind: "face", face: on(">Z") }, surface: on(">Z") },
      { plane: "XZ" },
      ["profile", "surface"],
    ],
    ["split", { bodyId: BLOCK, elements: [{ kind: "face", face: on(">Z") }] }, { surface: on("<Z") }, ["elements"]],
    [
      "align",
      { from: { kind: "face", face: on(">Z") }, to: { kind: "plane", plane: { kind: "plane", plane: "XY" } } },
      { face: on("<Z") },
      ["from"],
    ],
    ["scale", { bodyIds: [BLOCK], factors: [1, 1, 2] }, { factorExpression: "wall" }, ["factors"]],
    [
      "revolve",
      { profile: { kind: "face", face: on(">X") }, axis: { kind: "world", axis: "Z" }, helix: { pitch: 30, turns: 2 } },
      { angle: 90 },
      ["helix"],
    ],
  ])("takes off a %s %j what would overrule %j", (kind, params, change, overruled) => {
    const step = created(kind, params, base);
    // The evaluation is still that of the base, as only the fields of the record matter.
    const changed = edited({ ...base, features: [...base.features, step] }, change);
    // Lists the fields lost in the order in which the step holds them, and so also catches one
    // that vanishes without being overruled.
    expect(Object.keys(step).filter((field) => !(field in changed))).toEqual(overruled);
  });

  it("may name an edge again that the step has rounded away", async () => {
    // The top and the front meet in two edges, left and right of the notch.
    const notch = { kind: "rectangle", x: 8, y: -1, width: 4, height: 6 };
    let model = await create(base, "sketch", { plane: { kind: "face", face: on(">Z") }, profiles: [notch] });
    const profile = { kind: "sketch", featureId: "feature-sketch-5" };
    // The sketch lies on the top face, so −5 cuts downwards. The notch reaches over the front by 1
    // mm and splits its upper edge into the parts 0 to 8 and 12 to 20.
    model = await create(model, "extrude", { profile, distance: -5, operation: "cut", targetBodyId: BLOCK });
    // The two parts share a key but for the endings "~1" and "~2".
    const [left, right] = edgesOf(model).filter((key) => key.endsWith("~1") || key.endsWith("~2"));
    model = await create(model, "fillet", { edges: [{ bodyId: BLOCK, key: left }], radius: 1 });
    // From here on the evaluation has no such edge, so the edit below can only take it from the
    // reference that the step already holds.
    expect(edgesOf(model)).not.toContain(left);

    const corner = { bodyId: BLOCK, select: "|Z and <X and <Y" };
    const both = await edit(model, { edges: [{ bodyId: BLOCK, key: left }, corner] });
    expect(both.features.at(-1)).toMatchObject({ edges: [{ key: left }, {}] });
    // With one part rounded away the other no longer needs a number, so its key is expected
    // without the last two characters.
    expect(edgesOf(both)).toContain(right?.slice(0, -2));
  });

  it("draws a sketch anew from shapes alone", () => {
    const square = { kind: "rectangle", center: [0, 0], width: 4, height: 4, expressions: { width: "wall" } };
    // Index 0 is the sketch of the cube. Its plane isn't given again and must stay.
    const sketch = edited(base, { profiles: [square] }, 0);
    expect(sketch).toMatchObject({ dimensions: [{ expression: "wall" }, { value: 4 }], plane: { plane: "XY" } });
    // Shapes are only a way to write a sketch: they turn into entities and dimensions and aren't
    // stored themselves.
    expect(sketch).not.toHaveProperty("profiles");
  });

  it("changes sketches that hold more than clients may give", () => {
    const anchor = { id: "p1", kind: "point", x: 0, y: 0 };
    const text = { id: "t1", kind: "text", anchor: "p1", text: "A", height: 5, angle: 0, font: "inter", outline: "" };
    const entities = [anchor, { ...text, align: "center" }];
    // The text is put into the record directly, because params with "align" would be refused. An
    // edit that leaves the entities alone must keep them, but sending the same entities back has
    // them checked as input.
    const existing = { ...created("sketch", { plane: "XY" }, base), entities };
    const model = { features: [existing], evaluation: EMPTY_EVALUATION };
    expect(edited(model, { plane: "XZ" })).toMatchObject({ entities, plane: { plane: "XZ" } });
    expect(() => edited(model, { entities })).toThrow("align: unknown property");
  });

  it("refuses formulas over sketches that come later", () => {
    const formula = { distanceExpression: "featuresketch3.d3" };
    // A new step comes last and may read the third step, whose d3 is 10. The edit further down is
    // of the step at index 1, before that sketch, so the same formula has no value there.
    expect(created("extrude", { profile: { kind: "face", face: on(">Z") }, ...formula }, base)).toMatchObject({
      distance: 10,
    });
    expect(() => edited(base, formula, 1)).toThrow(
      'params.distanceExpression: "feature-sketch-3" comes after this step in the History',
    );
  });
});

const profile = { kind: "sketch", featureId: "feature-sketch-1" };

// Each row holds only the part of the refusal that matters. "name" is refused even when undefined,
// since its presence counts. JSON.parse makes "__proto__" an own field, where a literal would set
// the prototype instead. "|Z" matches both top and bottom, but a profile needs one face.
// "constructor" exists on every plain object, so a bare lookup of kinds would find it.
test.each<[kind: string, params: FeatureParams, refusal: object]>([
  ["move", { bodyId: BLOCK, name: undefined }, { code: "invalidParams", message: "params.name is not a parameter" }],
  [
    "extrude",
    { profile, plane: "XY" },
    { message: expect.stringMatching(/^Invalid extrude params: params\.plane: unknown/u) },
  ],
  ["extrude", { profile: { ...profile, regions: [] } }, { code: "invalidParams" }],
  ["shell", { faces: ["top"], thickness: 1 }, { hint: expect.stringContaining("Faces and edges are objects") }],
  ["move", { bodyId: BLOCK, dx: "5" }, { hint: "See featureKinds.move in api.describe." }],
  ["move", JSON.parse(`{"bodyId": "${BLOCK}", "__proto__": {}}`), { code: "invalidParams" }],
  ["extrude", { profile }, { message: "Invalid project file at params.distance: expected a number" }],
  [
    "extrude",
    { profile, distanceExpression: "wall^2" },
    { hint: expect.stringMatching(/^Formulas .* sqrt, .* pow, /u) },
  ],
  ["extrude", { profile, distanceExpression: "2 * pi * 5" }, { hint: expect.stringContaining("pi is written pi()") }],
  [
    "extrude",
    { profile, distanceExpression: "walls" },
    {
      message: 'params.distanceExpression: unknown name "walls"',
      details: { candidates: expect.arrayContaining(["wall", "featuresketch1.d1"]) },
    },
  ],
  [
    "extrude",
    { profile, distanceExpression: "Sketch9.d1" },
    { message: 'params.distanceExpression: no sketch is named "Sketch9"' },
  ],
  [
    "fillet",
    { edges: [on("|Z")], radiusExpression: "-wall" },
    { message: "params.radiusExpression: must be positive" },
  ],
  [
    "setAppearance",
    { bodyId: BLOCK, color: "#ff0000", faces: [{ face: on(">Z"), color: "#00ff00", material: "unobtainium" }] },
    { message: 'params.faces[0].material: no material "unobtainium"', hint: expect.stringContaining("materials.list") },
  ],
  ["fillet", { radius: 1 }, { message: "Invalid project file at params.edges: expected a non-empty array" }],
  [
    "extrude",
    { profile: { kind: "sketch", featureId: BLOCK }, distance: 1 },
    { code: "referenceNotFound", details: { candidates: [{ featureId: "feature-sketch-1" }, {}] } },
  ],
  [
    "boolean",
    { operation: "union", targetBodyId: BLOCK, toolBodyIds: [PEG, "body:gone"] },
    { message: 'params.toolBodyIds: no body "body:gone"', details: { candidates: [BLOCK, PEG] } },
  ],
  [
    "extrude",
    { profile: { kind: "face", face: on("|Z") }, distance: 1 },
    { code: "referenceNotFound", message: expect.stringMatching(/^params\.profile\.face: .* matched 2 faces/u) },
  ],
  [
    "constructor",
    {},
    {
      message: 'Invalid project file at params.kind: unknown feature kind "constructor"',
      hint: expect.stringContaining("featureKinds"),
    },
  ],
])("refuses a new %s of %j", (kind, params, refusal) => {
  expect(refusalOf(() => created(kind, params, base))).toMatchObject(refusal);
});
