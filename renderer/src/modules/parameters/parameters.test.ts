/*
 * Tests changes of parameters through the agent API and through the slice's own actions, down to
 * sketches, steps, motion studies and undo. Each test starts with wall = 2, width = wall * 10 and
 * three steps: a sketch that reads width, one that reads only itself, and a plate extruded from
 * the first. Tests about timing start an edit without awaiting it, act on the store, and then let
 * the kernel finish.
 */
import { beforeAll, beforeEach, expect, it, test } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { addCircle, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, type TestDocument } from "#test/support/program/api-client.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { line } from "#test/support/sketch/written-sketch.ts";
import { studyOf } from "#test/support/values/mechanisms.ts";

import { parametersModule } from "./parameters-module.ts";
import { parametersSlice } from "./parameters-slice.ts";

/** 20 × 10, whose dimension d3 is the width. */
const plan = (expression: string) => {
  // Drawn from x 2 to x 22, so a formula that gives 20 agrees with the shape as it stands.
  const { sketch } = addRectangle(EMPTY_SKETCH, [2, 3], [22, 13], { size: true, position: true });
  const dimensions = sketch.dimensions.map((item) => (item.name === "d3" ? { ...item, expression } : item));
  return { ...sketch, dimensions };
};
const outline: FeatureRecord = { ...sketchStep("outline", { points: {} }), name: "outline", ...plan("width") };
/**
 * Reads its own dimension d4 and no parameter, so a change of wall or width must leave this step
 * as it was.
 */
const own: FeatureRecord = {
  ...sketchStep("own", { points: {} }),
  ...plan("d4 * 2"),
};
/**
 * With wall 2 and width 20 the formula gives 4 + 20 - 20 = 4, the stored distance. It reads both
 * the sketch's d3 and width, so it comes out right only if the sketch is solved before the step is
 * computed.
 */
const plate: FeatureRecord = {
  ...extrudeStep("plate", "outline", { distance: 4 }),
  distanceExpression: "wall * 2 + outline.d3 - width",
};

let document: TestDocument;
let client: ApiClient;
const state = (): DocumentState => document.store.getState();
/**
 * Ids are allocated when parameters are created, so they are left out to let whole records be
 * compared.
 */
const parameters = () => state().parameters.map(({ id: _id, ...parameter }) => parameter);
/**
 * A refusal comes back as an answer too, which is why the tests match its code and message instead
 * of expecting an exception.
 */
const change = async (method: string, params: object) => Object(await client.call(`parameter.${method}`, params));
const edit = (parameterId: string, fields: object) => change("edit", { parameterId, ...fields });

beforeAll(() => {
  registerDocumentModel();
  registerBoxTool();
  installModules([agentApiModule, parametersModule]);
  setSketchSolverFactory(() => sketchSolver);
});
beforeEach(async () => {
  document = await openDocument([]);
  // Comes before the first create, which needs the slice's actions in this store.
  document.store.installStoreSlice("parameters", parametersSlice);
  client = new ApiClient(document);
  await change("create", { name: "wall", value: 2, min: 1, max: "wall * 4" });
  // Must follow wall, which its formula reads.
  await change("create", { name: "width", expression: "wall * 10" });
  state().commitDocumentChange([outline, own, plate]);
  // Settles the first computation, so that each test starts from a model whose earlier failures
  // are known.
  await document.kernel.finishAll();
});

it("carries a value through formulas, sketches and steps as one step of undo", async () => {
  const answer = await edit("wall", { value: 3 });
  // The maximum follows its formula: 3 * 4 = 12. The sketch named own appears in neither list,
  // since nothing it reads has changed.
  expect(answer).toMatchObject({
    parameter: { name: "wall", value: 3, max: 12, maxExpression: "wall * 4" },
    committed: true,
    resolvedSketchIds: ["outline"],
    changedFeatureIds: ["outline", "plate"],
  });
  expect(parameters()[1]).toEqual({ name: "width", unit: "mm", value: 30, expression: "wall * 10" });
  const [solved, untouched, extruded] = state().features;
  // The left edge stays at x 2 while the width grows to 30, which puts the right corner at x 32.
  expect(solved).toMatchObject({ entities: expect.arrayContaining([expect.objectContaining({ x: 32, y: 3 })]) });
  // The plate's distance is now 3 * 2 + 30 - 30 = 6.
  expect([untouched, extruded?.distance]).toEqual([own, 6]);

  // A single undo has to bring back the parameter, the solved sketch and the plate together.
  await client.call("history.undo");
  expect([parameters()[0]?.value, state().features]).toEqual([2, [outline, own, plate]]);
});

it("gives a sketch its old shape when a parameter is set back", async () => {
  // The constraints leave the upper edge free to shift and to change its height, so many shapes
  // satisfy them at a width of 20. After 70 and 40, the test asks for the very shape that was
  // drawn, not for just any solution.
  const slanting = sketchStep("slanting", {
    points: { a: [0, 0], b: [20, 0], c: [15, 10], d: [5, 10] },
    curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
    constraints: ["coincident a origin", "horizontal ab", "horizontal cd"],
    dimensions: { base: "distance ab = width", top: "distance cd = 10" },
  });
  state().commitDocumentChange([slanting]);
  await document.kernel.finishAll();
  await edit("wall", { value: 7 });
  await edit("wall", { value: 4 });
  await edit("wall", { value: 2 });
  expect(state().features).toMatchObject([{ entities: slanting.entities }]);
});

it("keeps a step on its part of a sketch when a new size moves the edge over another curve", async () => {
  // The circle's centre lies at x 30, right of the edge at 22. With wall 3 the edge moves to 32,
  // past that centre.
  const { sketch: drawn, centerId } = addCircle(plan("width"), [30, 8], 3);
  // Holds the centre where it is, so that the edge moves and not the circle.
  const inPlace = { id: "inPlace", kind: "fixed", refs: [centerId] } as const;
  const sketch = { ...outline, ...drawn, constraints: [...drawn.constraints, inPlace] };
  const [named = ""] = sketchProfiles(sketch).flatMap(({ key }) => (key.includes("l") ? [key] : []));
  const profile = { kind: "sketch", featureId: "outline", regions: [named] } as const;
  state().commitDocumentChange([sketch, extrudeStep("half", "outline", { profile })]);
  await document.kernel.finishAll();
  await edit("wall", { value: 3 });
  const [solved, half] = state().features;
  const regions = solved && isSketchFeature(solved) ? sketchProfiles(solved).map(({ key }) => key) : [];
  const followed = Object(half).profile.regions;
  // The region's key must have changed, or the test wouldn't show that the step followed it. The
  // check after this one makes sure that the new key exists in the solved sketch.
  expect(followed).not.toEqual([named]);
  expect(regions).toEqual(expect.arrayContaining(followed));
});

// Each case is one edit of width, which begins as wall * 10 = 20. Dropping the formula keeps the
// 20, and so does a change of unit, which only relabels the number. Half an inch becomes 12.7 mm,
// and its formula is stored in another form than it was typed. A maximum of wall * 20 is 40.
test.each<[string, object, object]>([
  ["takes a typed number as one", { expression: "2,5 mm" }, { value: 2.5 }],
  ["keeps the last value of a formula", { expression: null }, { value: 20 }],
  ["puts a number in a formula's place", { value: 7 }, { value: 7 }],
  ["reads units in formulas", { expression: "2 cm" }, { value: 20, expression: "2 cm" }],
  ["reads fractions of a unit", { expression: "1/2 in" }, { value: 12.7, expression: "1 in/2" }],
  ["never converts for a unit", { unit: "deg" }, { value: 20, unit: "deg", expression: "wall * 10" }],
  ["reads ranges", { min: "-5", max: "wall * 20" }, { value: 20, expression: "wall * 10", min: -5, max: 40 }],
])("%s", async (_case, fields, expected) => {
  await edit("width", fields);
  // The cases list only the computed maximum, so its formula is taken out before the records are
  // compared.
  const { maxExpression: _formula, ...parameter } = Object(parameters()[1]);
  expect(parameter).toEqual({ name: "width", unit: "mm", ...expected });
});

it("renames a parameter wherever it is meant", async () => {
  expect(await edit("width", { name: "breadth" })).toMatchObject({ parameter: { name: "breadth" } });
  // The empty object matches any step, so the sketch that reads no parameter isn't compared here.
  expect(state().features).toMatchObject([
    { dimensions: expect.arrayContaining([expect.objectContaining({ name: "d3", expression: "breadth" })]) },
    {},
    { distanceExpression: "wall * 2 + outline.d3 - breadth" },
  ]);
});

const reading = (expr: string) => [studyOf([{ dof: "j", expr }])];

it("renames a parameter in the formulas of motion studies, in the same step of undo", async () => {
  const studies = () => state().assemblyDocument.motionStudies;
  state().commitAssemblyDocument({ motionStudies: reading("width * t") });
  await edit("width", { name: "breadth" });
  expect(studies()).toEqual(reading("breadth * t"));
  // The studies and the parameters are committed separately, yet one undo must restore both.
  await client.call("history.undo", {});
  expect([studies(), parameters().some(({ name }) => name === "width")]).toEqual([reading("width * t"), true]);
  // In a study's formula t is the time. Renaming width to t would turn "width * t" into "t * t"
  // and lose the parameter.
  expect(await edit("width", { name: "t" })).toMatchObject({
    message: '"t" is the time of "Swing", which reads this parameter',
  });
});

it("deletes no parameter that a motion study reads", async () => {
  // No sketch or step reads speed, so only the study can stand in the way of deleting it. Once the
  // study is gone, the same call succeeds.
  await change("create", { name: "speed", value: 90 });
  state().commitAssemblyDocument({ motionStudies: [studyOf([{ dof: "j", expr: "speed * t" }])] });
  const removed = () => change("delete", { parameterId: "speed" });
  expect(await removed()).toMatchObject({ message: '"speed" is used by the motion study "Swing"' });
  state().commitAssemblyDocument({ motionStudies: [] });
  expect(await removed()).toMatchObject({ committed: true });
});

// Each case names the method, its parameters and the part of the refusal that matters. For wall =
// 0.5 the range reads 1–2 and not 1–8, because the maximum is computed from the new value: 0.5 * 4
// = 2. Making wall read width closes a circle, since width already reads wall.
test.each<[string, string, object, object]>([
  ["a name that is taken", "create", { name: "wall", value: 1 }, { code: "invalidParams" }],
  [
    "a name that a sketch would take for its own",
    "edit",
    { parameterId: "width", name: "d4" },
    { message: '"d4" is a dimension of "outline", which reads this parameter' },
  ],
  ["no formula", "create", { name: "area", expression: "wall^2" }, { hint: expect.stringContaining(" pow, ") }],
  [
    "a sketch dimension",
    "create",
    { name: "area", expression: "outline.d1 * 2" },
    { message: 'area: unknown name "outline.d1"', hint: expect.stringContaining("no sketch dimensions") },
  ],
  ["a circle", "edit", { parameterId: "wall", expression: "width" }, { message: "Circular reference involving wall" }],
  [
    "a value outside the range",
    "edit",
    { parameterId: "wall", value: 0.5 },
    { message: "wall = 0.5 mm is outside its range 1–2 mm. Nothing was changed.", details: { outOfRange: { min: 1 } } },
  ],
  [
    "a size that no sketch can have",
    "edit",
    { parameterId: "width", value: -1 },
    { code: "sketchConflict", details: { conflicts: [{ featureId: "outline" }], committed: false } },
  ],
  [
    "to delete what is read",
    "delete",
    { parameterId: "width" },
    {
      code: "conflict",
      message: '"width" is used by 2 fields',
      hint: expect.stringContaining("details.usages"),
      details: { usages: [{ field: "d3" }, {}] },
    },
  ],
  ["what it doesn't know", "delete", { parameterId: "gap" }, { code: "notFound" }],
])("refuses %s, and changes nothing", async (_case, method, params, refusal) => {
  const before = state();
  expect(await change(method, params)).toMatchObject(refusal);
  expect([state().features, state().parameters]).toEqual([before.features, before.parameters]);
  // A refused change must not leave an empty step of undo behind either.
  expect(state().history).toEqual(before.history);
});

it("plans again when the document changed meanwhile, and refuses what would break a step", async () => {
  const actions = parametersSlice.of(state());
  const edited = actions.editParameter({ id: "wall", value: 3 });
  // Replaces the features while the first plan is under way, so that plan no longer fits. The new
  // name survives only if the second plan starts from the current features.
  state().renameFeature("own", "Other");
  await document.kernel.finishAll();
  expect(await edited).toMatchObject({ ok: true, changedFeatureIds: ["outline", "plate"] });
  expect(state().features[1]?.name).toBe("Other");

  const { evaluateSteps } = document.kernel;
  // From here on each computation reports the plate as failing. The evaluation stored before has
  // no such error, so it counts as a new failure and the change is refused.
  document.kernel.evaluateSteps = (features) => ({ ...evaluateSteps(features), errors: { plate: "Too thick" } });
  const refused = actions.editParameter({ id: "wall", value: 4 });
  await document.kernel.finishAll();
  expect(await refused).toEqual({ ok: false, message: "Extrude plate would fail: Too thick. Nothing was changed." });
  // An agent gets the same refusal with a code and other wording.
  expect(await edit("wall", { value: 4 })).toMatchObject({
    code: "featureFailed",
    message: 'The kernel rejected "Extrude plate": Too thick',
  });

  const cancelled = actions.editParameter({ id: "wall", value: 5 });
  // Lets the edit get as far as the kernel, so that there is work to cancel.
  await everybodyReacted();
  state().cancelKernelWork();
  expect(await cancelled).toEqual({ ok: false, message: "Computation cancelled." });
});

it("takes a value for a model that could not be computed, though it has a broken step", async () => {
  state().commitDocumentChange([...state().features, { ...plate, id: "lid", fails: "Missing reference" }]);
  // A computation that fails as a whole leaves no list of steps that were broken before. The error
  // of lid can't be called new then, so it must not hold up the edit.
  await document.kernel.finish(new Error("The kernel ran out of memory"));
  const edited = parametersSlice.of(state()).editParameter({ id: "wall", value: 3 });
  await document.kernel.finishAll();
  expect(await edited).toMatchObject({ ok: true });
});

it("lets an agent change a value while the user looks at an earlier step, though a later one is broken", async () => {
  const lid = { ...plate, id: "lid", fails: "Missing reference" };
  state().commitDocumentChange([...state().features, lid]);
  // The stored evaluation now stops before lid and knows nothing of its failure. A trial that
  // included lid would take that old failure for a new one.
  state().setRollback("lid");
  await document.kernel.finishAll();
  expect(await edit("wall", { value: 3 })).toMatchObject({ committed: true });
});

it("keeps the last of the values that are typed while the model is still rebuilt", async () => {
  // All four are started before any has finished, so they wait for each other. Each must succeed,
  // and the one typed last must be what remains.
  const edits = [3, 5, 6, 7].map((value) => parametersSlice.of(state()).editParameter({ id: "wall", value }));
  await document.kernel.finishAll();
  expect(await Promise.all(edits)).toMatchObject(edits.map(() => ({ ok: true })));
  expect(state().parameters).toContainEqual(expect.objectContaining({ name: "wall", value: 7 }));
});

it("keeps the values that were typed before a tool began, the last once it ends", async () => {
  const type = (value: number) => parametersSlice.of(state()).editParameter({ id: "wall", value });
  const edits = [3, 5].map(type);
  await everybodyReacted();
  // The value 3 is being tried at this moment and is applied before the tool begins, while 5 still
  // waits its turn.
  state().beginFeatureTool(boxDraft());
  const wall = () => state().parameters.find(({ name }) => name === "wall")?.value;
  expect([wall(), state().activeTool]).toMatchObject([3, { kind: "feature" }]);
  const refused = { ok: false, message: "Finish or cancel the active tool first." };
  // A value entered while the tool is open is refused at once and not kept for later.
  expect(await type(7)).toEqual(refused);
  await document.kernel.finishAll();
  // Even with the kernel's work finished, 5 must not land while the tool is open. It follows once
  // the tool is cancelled.
  expect(wall()).toBe(3);
  state().cancel();
  await document.kernel.finishAll();
  expect([await Promise.all(edits), wall()]).toMatchObject([[{ ok: true }, { ok: true }], 5]);
  // The two values are separate steps of undo: the first goes from 5 back to 3, the second back to
  // 2.
  state().undo();
  state().undo();
  expect(wall()).toBe(2);
});

it("gives up a change that is still being tried once another project is opened, even its copy", async () => {
  const { features, parameters: kept } = state();
  const edited = parametersSlice.of(state()).editParameter({ id: "wall", value: 3 });
  await everybodyReacted();
  expect(state().history.canUndo).toBe(true);
  // The copy holds equal steps and the very same parameters, so the plan could be made again and
  // would fit. The edit has to end with null because its project is gone, not because planning
  // fails.
  state().loadDocument([...features], { parameters: kept });
  expect(state().history.canUndo).toBe(false);
  await document.kernel.finishAll();
  expect([await edited, state().parameters]).toEqual([null, kept]);
});
