/*
 * Drives the modeling tools as a user would, by selection, command, tool change or click and
 * commit, and checks the step that gets written and the volumes that result. The tests share one
 * kernel and one document store: open replaces the steps, start selects and runs a command,
 * preview waits for the tool's own evaluation, and finish commits and waits for the model. Faces
 * and edges are named by a nearby point, looked up in whichever evaluation is passed. Most
 * expected volumes follow from a plate of 40 × 20 × 6 = 4800 and a cube of 1000.
 */
import { beforeAll, describe, expect, it, onTestFinished } from "vitest";

import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { addComponent } from "#foundation/model/assembly/edits/components.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt, findBody } from "#foundation/model/evaluation/find-topology.ts";
import { EMPTY_ITEMS_META, withItemNames } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { toggleConstruction } from "#foundation/sketch-edit/toggle-construction.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { createChangeWatcher } from "#interface/project-file/change-watcher.ts";
import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { findCommand, getCommand } from "#store/commands/command-registry.ts";
import { contextualCommands } from "#store/commands/contextual-commands.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules, startModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { rememberPickPoint } from "#store/tools/pick-point.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { everybodyReacted, type ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient } from "#test/support/program/api-client.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";

import { isBooleanTool, swapBooleanTarget } from "../boolean/state.ts";
import { booleanViewportTool } from "../boolean/view.ts";
import { isBlendTool, withBlendSize, type BlendOptions } from "../edge-blend/state.ts";
import { blendViewportTool } from "../edge-blend/view.ts";
import { changeExtrude } from "../extrude/change-extrude.ts";
import { extrudeRows } from "../extrude/history-card.ts";
import { towardsBodies, withDistance, withExtrudeOptions, withOperation, type ExtrudeTool } from "../extrude/state.ts";
import { extrudeViewportTool } from "../extrude/view.ts";
import { modelingModule } from "../modeling-module.ts";
import { isMoveTool, withAngle, withAxes, withCopy, withDelta, withLinked } from "../move/state.ts";
import { isShellTool, withClearance, withDirection, withThickness } from "../shell/state.ts";
import { shellViewportTool } from "../shell/view.ts";

import { changeTool } from "./change-tool.ts";

const { getState } = documentStore;
let kernel: ScriptedKernel;

beforeAll(async () => {
  // Unlinked copies are written as STEP, so the kernel of these tests needs that operation besides
  // its usual ones.
  kernel = await openModelKernel({ operations: { writeStep } });
  registerDocumentModel();
  installModules([commandsModule, agentApiModule, modelingModule]);
  // The kernel is attached before the modules start, and both get the same instance. One test
  // below swaps a method on it for a while and must put it back for those that follow.
  getState().attachKernel(kernel);
  startModules([modelingModule], { kernel, workers: false });
});

const cut = (tool: ExtrudeTool) => withOperation(tool, "cut");
const throughAll = (tool: ExtrudeTool) => withExtrudeOptions(tool, { extent: "throughAll" });

/** 40 × 20 × 6 on the XY plane. */
const PLATE = [sketchStep("base", rectangle([0, 0], 40, 20)), extrudeStep("plate", "base", { distance: 6 })];
/** 10 × 10 × 10, with a quarter of its footprint on the plate. */
const CUBE = [sketchStep("square", rectangle([35, 15], 10, 10)), extrudeStep("cube", "square")];
const plate = { kind: "body", bodyId: "body:plate" } as const;
const cube = { kind: "body", bodyId: "body:cube" } as const;
const sketch = (featureId: string) => ({ kind: "sketchProfile", featureId }) as const;

async function settled(): Promise<void> {
  // Listeners come first, so that work which they set off in the store is waited for as well.
  await everybodyReacted();
  await getState().whenSettled();
}

async function open(...steps: readonly FeatureRecord[]): Promise<void> {
  getState().loadDocument(steps);
  await settled();
}

/**
 * Sorts a copy and leaves the list of the evaluation as it is. An empty list gives undefined, and
 * of two equally near items the earlier one wins.
 */
const nearest = <Item>(items: readonly Item[], placeOf: (item: Item) => Vec3, point: Vec3): Item | undefined =>
  items.toSorted((a, b) => vecDistance(placeOf(a), point) - vecDistance(placeOf(b), point))[0];

/**
 * Finds a face by its centroid, not by whether the point lies on it: [20, 10, 6] gives the top of
 * the plate and [40, 10, 3] its right side. The default evaluation is read at the call; pass that
 * of a preview to click on what the preview shows. A body that isn't found gives an empty key.
 */
function face(point: Vec3, bodyId: string = plate.bodyId, evaluation = getState().evaluation) {
  const found = nearest(findBody(evaluation, bodyId)?.faces ?? [], ({ centroid }) => centroid, point);
  return { kind: "face", bodyId, faceKey: found?.key ?? "" } as const;
}

/**
 * Works as face does, but by the midpoint of the edge, so [40, 10, 6] is the top right edge of the
 * plate.
 */
function edge(point: Vec3, bodyId: string = plate.bodyId, evaluation = getState().evaluation) {
  const found = nearest(findBody(evaluation, bodyId)?.edges ?? [], ({ midpoint }) => midpoint, point);
  return { kind: "edge", bodyId, edgeKey: found?.key ?? "" } as const;
}

function start(commandId: string, ...selection: readonly SelectionItem[]): void {
  // The selection must be set first, as the command gets the state that is read after it.
  getState().setSelection(selection);
  findCommand(commandId)?.run(getState());
}

async function preview(): Promise<EvaluationResult> {
  await settled();
  const { activeTool } = getState();
  // Throws instead of falling back to the evaluation of the document, in whose keys a click on the
  // preview would mean something else.
  if (!activeTool || !("previewEvaluation" in activeTool) || !activeTool.previewEvaluation)
    throw new Error("No preview");
  return activeTool.previewEvaluation;
}

async function finish(): Promise<FeatureRecord | undefined> {
  // The preview has to be done before the commit, and the commit itself can end later than the
  // call, so the tool is polled until it is gone.
  await settled();
  getState().commit();
  await expect.poll(() => getState().activeTool, { timeout: 20_000 }).toBeNull();
  await settled();
  expect(getState().evaluation.errors).toEqual({});
  // This is the last step in the list, which isn't a new one when the tool edits a sketch in
  // place.
  return getState().features.at(-1);
}

const volumes = () => getState().evaluation.bodies.map(({ volume }) => volume);
/**
 * Three digits let a value differ by less than 0.0005.
 */
const near = (...values: readonly number[]): unknown => values.map((value): unknown => expect.closeTo(value, 3));
/**
 * Sets the signed distance and doesn't add to it: after -22, a drag of 22 stands at 22 on the
 * other side of the sketch.
 */
const drag = (distance: number) => changeExtrude((tool, model) => withDistance(tool, distance, model));
const blendEdges = () => {
  const { activeTool } = getState();
  return isBlendTool(activeTool) ? activeTool.edges.map(({ key }) => key) : [];
};
/**
 * Sets the whole shift, as drag does for the distance. After [3, 0, 1], a shift of [3, 0, 0]
 * leaves the plate at 3 and not at 6.
 */
const shift = (delta: Vec3) => changeTool(isMoveTool, (tool) => withDelta(tool, delta));
const corner = (index: number) => getState().evaluation.bodies.at(index)?.min;
/**
 * A move by 50 along Y, clear of the plate that is 20 deep, which leaves the original and makes a
 * copy without a link to it.
 */
const unlink = () => changeTool(isMoveTool, (tool) => withLinked(withCopy(withDelta(tool, [0, 50, 0]), true), false));
const offers = (...selection: readonly SelectionItem[]) =>
  contextualCommands({ ...getState(), selection }).map(({ id }) => id);

describe("extrude", () => {
  it("makes one step of the regions of a sketch that are selected", async () => {
    await open(sketchStep("rings", circles([0, 0, 4], [0, 0, 2], [20, 0, 3])));
    const [{ profiles } = { profiles: [] }] = getState().evaluation.sketches;
    // Takes the ring between the radii 4 and 2 and the disc inside it, and leaves out the circle
    // at x = 20. Together they fill the circle of radius 4, so 10 mm give 16π × 10 = 160π.
    const around = profiles.filter(({ center }) => center[0] < 10);
    const selection = around.map(({ key }) => ({ ...sketch("rings"), regionKey: key }));
    expect(offers(...selection)[0]).toBe("tools.extrude");
    start("tools.extrude", ...selection);
    drag(10);
    expect(await finish()).toMatchObject({ profile: { regions: around.map(({ key }) => key) } });
    expect(volumes()).toEqual(near(160 * Math.PI));
  });

  it("extrudes the regions that are clicked while it runs", async () => {
    await open(sketchStep("rings", circles([0, 0, 4], [0, 0, 2])));
    const regions = getState().evaluation.sketches.flatMap(({ profiles }) => profiles.map(({ key }) => key));
    start("tools.extrude", sketch("rings"));
    drag(10);
    for (const [place, regionKey] of regions.entries()) {
      const item = { ...sketch("rings"), regionKey };
      // The first click is a plain one and the later ones add to it, so both regions end up in the
      // step, in the order of the clicks.
      extrudeViewportTool.click?.({ state: getState(), pick: item, item, isDouble: false, additive: place > 0 });
    }
    expect(await finish()).toMatchObject({ profile: { regions }, distance: 10 });
    expect(volumes()).toEqual(near(160 * Math.PI));
  });

  it("starts a profile on a face as a cut through the wall, and joins when it is pulled out", async () => {
    await open(...PLATE, sketchStep("pin", circles([10, 10, 3]), onXY(6)));
    start("tools.extrude", sketch("pin"));
    // The sketch lies on top of the plate at height 6, so -6 ends exactly at its lower face.
    expect(getState().activeTool).toMatchObject({ distance: -6, operation: "cut", targetBodyId: plate.bodyId });
    drag(4);
    expect(await finish()).toMatchObject({ name: "Extrude 2", operation: "join" });
    // Pulled out by 4, the disc of radius 3 adds 9π × 4 = 36π to the plate.
    expect(volumes()).toEqual(near(4800 + 36 * Math.PI));
    expect(getState().selection).toEqual([]);
    getState().undo();
    // One undo removes the extrusion and leaves the two steps of the plate and the sketch.
    expect(getState().features).toHaveLength(3);
  });

  it("is offered for a sketch only when that encloses something", async () => {
    await open(...PLATE, sketchStep("outline", { points: {}, curves: {} }));
    expect(["base", "outline"].map((id) => offers(sketch(id)).includes("tools.extrude"))).toEqual([true, false]);
  });

  it("tells what to do about an outline of construction lines, as edges are projected", async () => {
    const drawn = sketchStep("outline", rectangle([0, 0], 5, 5));
    // The result holds only what toggling changes, so it is laid over the drawn sketch below. With
    // each of its entities turned to construction, the rectangle encloses nothing to extrude.
    const projected = toggleConstruction(
      drawn,
      drawn.entities.map(({ id }) => id),
    );
    await open({ ...drawn, ...projected });
    const verdict = getCommand("tools.extrude")?.availability({ ...getState(), selection: [sketch("outline")] });
    expect(verdict).toMatchObject({ enabled: false, reason: expect.stringContaining("turn off Construction") });
  });

  it.each([
    [6, "join", -1],
    [0, "cut", 1],
  ])("waits for a distance where the profile overhangs its face (at height %s)", async (height, operation, into) => {
    // The circle is centred on the right edge of the plate, so half of it overhangs. Whether seen
    // from the top at 6 or the bottom at 0, the tool then proposes no distance.
    await open(...PLATE, sketchStep("pin", circles([40, 10, 3]), onXY(height)));
    start("tools.extrude", sketch("pin"));
    // With a distance of 0 the commit writes nothing and leaves the tool open.
    getState().commit();
    expect(getState().activeTool).toMatchObject({ phase: "collectingReferences", distance: 0, operation });
    changeExtrude((tool) => withOperation(tool, "cut"));
    changeExtrude((tool) => withExtrudeOptions(tool, { extent: "throughAll" }));
    // Through all has no length, but the sign of the distance still says which way: down from the
    // top, up from the bottom. The half circle on the plate takes 4.5π × 6 = 27π away.
    expect(await finish()).toMatchObject({ distance: into, extent: { kind: "throughAll" } });
    expect(volumes()).toEqual(near(4800 - 27 * Math.PI));
  });

  it.each([
    ["over the edge of a face", 40, 6, [cut, throughAll], 27],
    ["over the edge of a face", 40, 6, [throughAll, cut], 27],
    ["above the part", 10, 30, [cut, throughAll], 54],
    ["above the part", 10, 30, [throughAll, cut], 54],
  ] as const)("cuts through all of what lies behind a sketch %s", async (_, x, height, choices, less) => {
    await open(...PLATE, sketchStep("pin", circles([x, 10, 3]), onXY(height)));
    start("tools.extrude", sketch("pin"));
    // Each choice is followed by a turn towards the bodies, so the direction must come out the
    // same whichever of the two is made first. Over the edge half the circle cuts, 27π; above the
    // part the whole circle does, 9π × 6 = 54π.
    for (const choose of choices) changeExtrude((tool, model) => towardsBodies(choose(tool), model));
    expect(await finish()).toMatchObject({ distance: -1 });
    expect(volumes()).toEqual(near(4800 - less * Math.PI));
  });

  it("cuts every body in the path of a free sketch, however far it goes", async () => {
    await open(...PLATE, ...CUBE, sketchStep("pin", circles([37.5, 17.5, 1]), onXY(30)));
    start("tools.extrude", sketch("pin"));
    // From height 30 this ends at 8, inside the cube that reaches up to 10 but still above the
    // plate that ends at 6. Only the cube is a target.
    drag(-22);
    expect(getState().activeTool).toMatchObject({ operation: "cut", targetBodyId: cube.bodyId });
    // Turned upwards, the profile meets nothing, so the tool goes back to a new body and drops its
    // target.
    drag(22);
    expect(getState().activeTool).toMatchObject({ operation: "new", targetBodyId: undefined });
    changeExtrude((tool) => withExtrudeOptions(tool, { extent: "throughAll" }));
    drag(-1);
    expect(await finish()).toMatchObject({ targetBodyId: plate.bodyId, targetBodyIds: [cube.bodyId] });
    // Through all, the circle of radius 1 crosses both bodies where they overlap: π × 6 is lost
    // from the plate and π × 10 from the cube.
    expect(volumes()).toEqual(near(4800 - 6 * Math.PI, 1000 - 10 * Math.PI));
  });

  it("cuts what is in its way, also when Cut was chosen before the distance", async () => {
    await open(...PLATE, ...CUBE, sketchStep("pin", circles([10, 10, 3]), onXY(30)));
    start("tools.extrude", sketch("pin"));
    // Cut is chosen while the distance reaches nothing yet. The target is found by the drag after
    // it, which runs from 30 down to -10 and so through the whole plate.
    changeExtrude((tool) => withOperation(tool, "cut"));
    drag(-40);
    expect(await finish()).toMatchObject({ operation: "cut", targetBodyId: plate.bodyId });
    expect(volumes()).toEqual(near(4800 - 54 * Math.PI, 1000));
  });

  it("cuts the body whose far face it goes to, but joins the one that it only goes up to", async () => {
    await open(...PLATE, ...CUBE, sketchStep("pin", circles([10, 10, 3]), onXY(30)));
    const goTo = (height: number): void => {
      const { bodyId, faceKey } = face([20, 10, height]);
      const ref = faceRefAt(getState().evaluation, bodyId, faceKey);
      const extentTarget = ref ? ({ kind: "face", face: ref } as const) : undefined;
      changeExtrude((tool) => withExtrudeOptions(tool, { extent: "toObject", extentTarget }));
      // The extent comes from the face, and the distance of -1 gives only the direction, down
      // towards the plate.
      drag(-1);
    };
    start("tools.extrude", sketch("pin"));
    // Going to the lower face at 0 passes through the plate, which makes it a cut. Going to the
    // upper face at 6 only touches the plate: that stays a new body until Join is chosen, and then
    // the plate is the target.
    goTo(0);
    expect(getState().activeTool).toMatchObject({ operation: "cut", targetBodyId: plate.bodyId });
    goTo(6);
    expect(getState().activeTool).toMatchObject({ operation: "new", targetBodyId: undefined });
    changeExtrude((tool) => withOperation(tool, "join"));
    expect(getState().activeTool).toMatchObject({ operation: "join", targetBodyId: plate.bodyId });
    getState().cancel();
  });

  it.each([
    [6, 4, "join"],
    [30, -24, "join"],
    [30, -40, "cut"],
  ])(
    "at height %s and %s mm long finds its body when the History makes it a %s",
    async (height, distance, operation) => {
      // The three rows start on the plate and rise from it, end on its top (30 - 24 = 6), and pass
      // through it (30 - 40 = -10). Touching is enough for a join, and the cut needs the overlap.
      const pin = extrudeStep("pin", "disc", { distance });
      await open(...PLATE, ...CUBE, sketchStep("disc", circles([10, 10, 3]), onXY(height)), pin);
      const row = extrudeRows(pin, getState()).find((each) => "choose" in each && each.label === "Operation");
      // Not each row has choices, so the test for "choose" comes before the label is compared and
      // again before the call.
      const patch = row && "choose" in row ? row.choose(operation) : null;
      expect(patch).toEqual({ operation, targetBodyId: plate.bodyId });
    },
  );

  it.each([
    ["a tab", 5, [5, 15]],
    ["a thin tab", 1, [5, 15]],
    ["a tab as long as the side", 5, [0, 20]],
  ] as const)(
    "joins %s to the body that its side lies against, not to the one made last",
    async (_, width, [v, end]) => {
      // The tab lies left of the plate, from x = -width to 0, and shares only the side at x = 0
      // with it. The cube, made later, is 35 away.
      await open(...PLATE, ...CUBE, sketchStep("tab", rectangle([-width, v], width, end - v)));
      start("tools.extrude", sketch("tab"));
      drag(4);
      changeExtrude((tool) => withOperation(tool, "join"));
      await finish();
      // Pulled out by 4, the tab of width 5 between 5 and 15 adds 4 × 5 × 10 = 200, the thin one
      // 40 and the one along the whole side 400.
      expect(volumes()).toEqual(near(4800 + 4 * width * (end - v), 1000));
    },
  );

  it("joins a collar to the shaft that it is drawn around, not to the body made last", async () => {
    const shaft = [sketchStep("round", circles([-30, 0, 5])), extrudeStep("shaft", "round")];
    await open(...shaft, ...CUBE, sketchStep("ring", circles([-30, 0, 8], [-30, 0, 5])));
    start("tools.extrude", sketch("ring"));
    drag(4);
    changeExtrude((tool) => withOperation(tool, "join"));
    await finish();
    // The shaft has 25π × 10 = 250π. The ring adds (64 - 25)π = 39π for each of its 4 mm; the disc
    // inside it would add nothing, since the shaft is there already.
    expect(volumes()).toEqual(near(Math.PI * (250 + 4 * 39), 1000));
  });

  it.each([0, 30])("leaves alone what is hidden, whether the sketch at height %s touches it or not", async (height) => {
    await open(...PLATE, sketchStep("pin", circles([10, 10, 3]), onXY(height)));
    // Types into the label of the tool in the view, so the choice of operation is tested on that
    // path and not only through drag.
    const typeDistance = (distance: number) =>
      extrudeViewportTool.view({ state: getState(), preview: null }).labels?.[0]?.commit(distance);
    for (const [hidden, operation] of [
      [[], "cut"],
      [[plate.bodyId], "new"],
    ] as const) {
      getState().hideBodies(hidden);
      start("tools.extrude", sketch("pin"));
      // Either distance runs into the plate: from 0 up to 4 inside it, or from 30 down to -10
      // through it. So with the plate in sight it is a cut, and with it hidden a new body.
      typeDistance(height === 0 ? 4 : -40);
      expect(getState().activeTool).toMatchObject({ operation });
      getState().cancel();
    }
    // The plate is still hidden here, and a revolve must leave it alone as well.
    start("tools.revolve", sketch("pin"));
    expect(getState().activeTool).toMatchObject({ draft: { operation: "new" } });
    getState().cancel();
  });

  it("leaves alone what is hidden beside the body whose face was drawn on", async () => {
    await open(...PLATE, ...CUBE);
    // The model is opened twice: the reference to the top can only be read from an evaluated
    // plate, and the sketch that uses it comes with the second opening.
    const top = faceRefAt(getState().evaluation, plate.bodyId, face([20, 10, 6]).faceKey);
    if (!top) throw new Error("The plate has no top");
    // The circle lies in the plane of the plate's top but beside the plate, at (42, 22), where
    // only the cube is. With the cube hidden there is nothing to join or cut.
    await open(...PLATE, ...CUBE, sketchStep("pin", circles([42, 22, 1]), { kind: "face", face: top }));
    getState().hideBodies([cube.bodyId]);
    start("tools.extrude", sketch("pin"));
    drag(3);
    expect(getState().activeTool).toMatchObject({ operation: "new" });
    getState().cancel();
  });

  it("drills the half in sight, though its pins were drawn on the other half", async () => {
    const LID = [sketchStep("rim", rectangle([0, 0], 40, 20), onXY(6)), extrudeStep("lid", "rim", { distance: 4 })];
    await open(...PLATE, ...LID);
    const top = faceRefAt(getState().evaluation, plate.bodyId, face([20, 10, 6]).faceKey);
    if (!top) throw new Error("The plate has no top");
    // The pins belong to the plate's top at height 6, where the lid begins. With the plate hidden,
    // pulling them up by 3 goes into the lid, which has 40 × 20 × 4 = 3200 and loses 3π.
    await open(...PLATE, ...LID, sketchStep("pins", circles([10, 10, 1]), { kind: "face", face: top }));
    getState().hideBodies([plate.bodyId]);
    start("tools.extrude", sketch("pins"));
    drag(3);
    await finish();
    expect(volumes()).toEqual(near(4800, 3200 - 3 * Math.PI));
  });

  it("pushes a face in, but not to an object that nobody has named", async () => {
    await open(...PLATE);
    start("tools.extrude", face([40, 10, 3]));
    changeExtrude((tool) => withExtrudeOptions(tool, { extent: "toObject" }));
    // Without a target this commit must not finish the tool. If it did, the changes after it would
    // find no tool to work on.
    getState().commit();
    // The second distance is set but the step doesn't use it, so its key must be missing from the
    // record.
    changeExtrude((tool) => withExtrudeOptions(tool, { extent: "distance", distance2: 3 }));
    drag(-10);
    const step = await finish();
    expect(step).toMatchObject({ operation: "cut", symmetric: false });
    expect(Object.keys(step ?? {})).not.toContain("distance2");
    // Pushing the right side in by 10 leaves 30 × 20 × 6 = 3600.
    expect(volumes()).toEqual(near(3600));
  });
});

describe("fillet and chamfer", () => {
  // The last number is the area that is lost across the edge, which runs 20 along the plate. A
  // round of 2 takes 2² - π × 2² / 4 = 4 - π, a chamfer of 2 takes 2 × 2 / 2 = 2, and one of 2 by
  // 4 takes 4.
  it.each<[string, BlendOptions, object, number]>([
    ["tools.filletChamfer", { setback: 3, flip: true }, { kind: "fillet", name: "Fillet 1", radius: 2 }, 4 - Math.PI],
    ["tools.chamfer", { flip: true, radius2: 3 }, { kind: "chamfer", name: "Chamfer 1", distance: 2 }, 2],
    [
      "tools.chamfer",
      { chamferMode: "twoDistances", flip: true },
      { kind: "chamfer", name: "Chamfer 1", distance: 2, mode: "twoDistances", distance2: 4, flip: true },
      4,
    ],
  ])("%s with %o writes only what counts", async (commandId, options, fields, section) => {
    await open(...PLATE);
    start(commandId, edge([40, 10, 6]));
    // The options are laid over the sized tool, so it carries settings that its mode has no use
    // for. These must not reach the step.
    changeTool(isBlendTool, (tool) => ({ ...withBlendSize(tool, 2), ...options }));
    const step = await finish();
    // Strict equality also fails on keys that are present with undefined, which toMatchObject and
    // toEqual would let pass.
    expect(step).toStrictEqual({ id: step?.id, suppressed: false, edges: step?.edges, ...fields });
    expect(getState().selection).toEqual([{ kind: "feature", featureId: step?.id }]);
    expect(volumes()).toEqual(near(4800 - 20 * section));
  });

  it("can't be finished while its preview fails", async () => {
    await open(...PLATE);
    start("tools.filletChamfer", edge([40, 10, 6]), edge([40, 10, 0]));
    // A round of 50 has no room on a plate that is 6 high. The commit keeps the tool and its
    // error, and after the cancel the steps are those from before.
    changeTool(isBlendTool, (tool) => withBlendSize(tool, 50));
    await settled();
    getState().commit();
    expect(getState().activeTool).toMatchObject({ previewError: expect.any(String) });
    getState().cancel();
    expect(getState().features).toEqual(PLATE);
  });

  it.each([face, edge])("gives up an edge when its round is clicked (%#)", async (pickAt) => {
    await open(...PLATE);
    const [left, right] = [edge([0, 10, 6]), edge([40, 10, 6])];
    start("tools.filletChamfer", left, right);
    // In the preview the right edge is already rounded away, so the pick lands on the round or on
    // one of its borders and has keys that the document lacks. The tool has to lead it back to the
    // edge it came from.
    const pick = pickAt([39.5, 10, 5.9], plate.bodyId, await preview());
    blendViewportTool.click?.({ state: getState(), pick, item: pick, isDouble: false });
    expect(blendEdges()).toEqual([left.edgeKey]);
  });

  it("takes the pieces of an interrupted edge that are clicked, though its preview counts them anew", async () => {
    // Notches of 4 at x = 8, 20 and 30 interrupt the front edge. What remains are pieces with
    // their middles at 4, 16, 27 and 37, and the test takes the first three, beginning with the
    // one at 16.
    const notches = [8, 20, 30].map((x) => ({ id: `notch${x}`, at: rectangle([x, -5], 4, 10) }));
    const depth = { operation: "cut", targetBodyId: plate.bodyId, distance: -3 } as const;
    await open(
      ...PLATE,
      ...notches.flatMap(({ id, at }) => [sketchStep(id, at, onXY(6)), extrudeStep(`${id}cut`, id, depth)]),
    );
    const pieces = [16, 27, 4].map((x) => edge([x, 0, 6]));
    const before = volumes()[0] ?? 0;
    start("tools.chamfer", ...pieces.slice(0, 1));
    const clickPiece = async (x: number): Promise<void> => {
      // Waits for the preview before each click, as the piece must be named by the key that the
      // preview now gives it.
      const pick = edge([x, 0, 6], plate.bodyId, await preview());
      blendViewportTool.click?.({ state: getState(), pick, item: pick, isDouble: false });
    };
    await clickPiece(27);
    await clickPiece(4);
    // The edges on the tool are compared with keys read before it started, so clicks in the
    // preview must be translated back to the document.
    expect(blendEdges()).toEqual(pieces.map(({ edgeKey }) => edgeKey));
    const view = blendViewportTool.view({ state: getState(), preview: await preview() });
    expect(view.highlighted).toEqual([]);
    await finish();
    // The three pieces are 8, 6 and 8 long, and a chamfer of 1 takes half a square millimetre
    // across each.
    expect(volumes()).toEqual(near(before - (8 + 6 + 8) / 2));
  });

  it("gives up an edge when a click meets the gap that its round leaves beside the body, and ends farther away", async () => {
    await open(...PLATE);
    const [left, right] = [edge([0, 10, 6]), edge([40, 10, 6])];
    start("tools.filletChamfer", left, right);
    changeTool(isBlendTool, (tool) => withBlendSize(tool, 2));
    const clickBeside = (x: number) => {
      // The ray runs along Y at the height of the top edge and beside the plate, which ends at x =
      // 40. It hits no body, so there is no pick and the tool has just the ray to go by.
      const ray = { origin: [x, 50, 6], direction: [0, -1, 0] } as const;
      blendViewportTool.click?.({ state: getState(), pick: null, item: null, isDouble: false, ray });
    };
    clickBeside(40.1);
    expect(blendEdges()).toEqual([left.edgeKey]);
    await preview();
    clickBeside(45);
    await settled();
    expect(getState().activeTool).toBeNull();
  });

  it("takes a typed size when a rule names the edges, and keeps picked ones when a rule's round is clicked", async () => {
    await open(...PLATE);
    start("tools.filletFaceEdges", face([0, 10, 3]));
    const click = (pick: ReturnType<typeof face | typeof edge>) =>
      blendViewportTool.click?.({ state: getState(), pick, item: pick, isDouble: false });
    const [label] = blendViewportTool.view({ state: getState(), preview: null }).labels ?? [];
    // The rule names a face and no single edge, so the label stands in the middle of that face.
    expect(label).toMatchObject({ at: near(0, 10, 3), takesTyping: true });
    label?.commit(1.25);
    click(edge([40, 10, 6]));
    // This round comes from the rule, not from a picked edge. Clicking it must remove neither the
    // rule nor the right edge that was picked before.
    click(face([0.3, 10, 5.7], plate.bodyId, await preview()));
    expect(await finish()).toMatchObject({ radius: 1.25, rules: [{ kind: "faceEdges" }], edges: [{}] });
  });
});

it("opens and closes the faces of a shell in its preview", async () => {
  await open(...PLATE);
  start("tools.shell", face([20, 10, 6]), face([40, 10, 3]));
  // The right side is open in the preview, but a rim of it remains that can be picked. Clicking
  // this closes the side again, so only the top stays in the step.
  const pick = face([40, 10, 2], plate.bodyId, await preview());
  shellViewportTool.click?.({ state: getState(), pick, item: pick, isDouble: false });
  changeTool(isShellTool, (tool) => withDirection(withClearance(withThickness(tool, 2), 0.3), "inside"));
  expect(await finish()).toMatchObject({ name: "Shell 1", faces: [{}] });
  // Walls of 2 leave a hollow of 36 × 16, and with the top open it is 6 - 2 = 4 deep. The
  // clearance of 0.3 doesn't change it when the shell goes inside.
  expect(volumes()).toEqual(near(4800 - 36 * 16 * 4));
});

it("subtracts what was selected later, or the other way round", async () => {
  await open(...PLATE, ...CUBE);
  start("tools.subtract", plate, cube);
  // Swapping makes the cube the body that stays, and the plate its tool, which is kept as well.
  // They overlap in 5 × 5 × 6 = 150, so the cube comes to 850 and the plate remains 4800.
  changeTool(isBooleanTool, (tool) => ({ ...swapBooleanTarget(tool), keepTools: true as const }));
  expect(await finish()).toMatchObject({ name: "Subtract 1", targetBodyId: cube.bodyId });
  expect(volumes()).toEqual(near(4800, 850));
});

it("gives a tool body back when its ghost is clicked", async () => {
  await open(...PLATE, ...CUBE, sketchStep("pin", circles([5, 5, 3])), extrudeStep("rod", "pin"));
  start("tools.subtract", plate, cube, { kind: "body", bodyId: "body:rod" });
  await preview();
  // At (43, 23) the ray passes through the cube where this stands out beyond the plate. In the
  // preview the cube is gone, so nothing is picked, and the tool must find the ghost by the ray
  // alone.
  const ray = { origin: [43, 23, 50], direction: [0, 0, -1] } as const;
  booleanViewportTool.click?.({ state: getState(), pick: null, item: null, isDouble: false, ray });
  expect(await finish()).toMatchObject({ toolBodyIds: ["body:rod"] });
});

describe("move", () => {
  it("turns about the clicked point, and about the middle once the model has changed", async () => {
    await open(...PLATE);
    // The pick is remembered together with the evaluation it was made in. It is rounded to [1, 2,
    // 6] for the pivot, and no longer counts once the move has made another evaluation.
    rememberPickPoint(face([20, 10, 6]), [1.0000056, 2, 6], getState().evaluation);
    start("transform.moveRotate", plate);
    expect(getState().activeTool).toMatchObject({ pivot: [1, 2, 6] });
    shift([5, 0, 0]);
    expect(await finish()).toMatchObject({ kind: "move", name: "Move 1", dx: 5 });
    start("transform.moveRotate", plate);
    // The middle of the plate was at [20, 10, 3] and has moved by 5.
    expect(getState().activeTool).toMatchObject({ pivot: near(25, 10, 3) });
  });

  it("writes turns about its own axes as turns about the world's, also at the pole", async () => {
    await open(...PLATE);
    start("transform.moveRotate", plate);
    const y: Vec3 = [0, 1, 0];
    // The first two axes are both Y, so 23° and 67° add up to 90° about it. There turns about X
    // and Z can't be told apart, and the record must still settle on 0 for both.
    changeTool(isMoveTool, (tool) => withAngle(withAngle(withAxes(tool, [y, y, [1, 0, 0]]), 0, 23), 1, 67));
    expect(await finish()).toMatchObject({ name: "Move/Rotate 1", rx: 0, ry: 90, rz: 0, copy: false });
    // About the middle [20, 10, 3], the half sizes of 20 and 3 change places: 20 - 3 = 17 in X and
    // 3 - 20 = -17 in Z.
    expect(corner(0)).toEqual(near(17, 0, -17));
  });

  it("copies what is on screen, so that no later change reaches the copy", async () => {
    const shrink = extrudeStep("notch", "square", { operation: "cut", targetBodyId: plate.bodyId });
    await open(...PLATE, ...CUBE, shrink);
    // Rolled back to before the notch, the plate on screen is whole, and so must be its copy. The
    // notch would take 150 out of it.
    getState().setRollback("notch");
    await settled();
    start("transform.moveRotate", plate, cube);
    unlink();
    await finish();
    const copy = getState().features.at(-2);
    expect(copy).toMatchObject({ name: "Unlinked copy 1", fileName: "Body 1 (copy).step", structure: "assembly" });
    expect(getState().selection).toEqual([{ kind: "body", bodyId: `body:${copy?.id}` }]);
    getState().editFeatureParams("plate", { distance: 1 });
    await settled();
    // The plate thinned to 1 has 800, while its copy keeps 4800. The originals come first and then
    // the copies, so the copied plate is at index 2.
    expect(volumes()).toEqual(near(800, 1000, 4800, 1000));
    expect(corner(2)).toEqual(near(0, 50, 0));
  });

  it("copies a body of several pieces as one", async () => {
    await open(sketchStep("pins", circles([0, 0, 2], [10, 0, 3])), extrudeStep("feet", "pins"));
    start("transform.moveRotate", { kind: "body", bodyId: "body:feet" });
    unlink();
    await finish();
    // One body of two separate feet, (4π + 9π) × 10 = 130π, gives one copy and not two.
    expect(volumes()).toEqual(near(130 * Math.PI, 130 * Math.PI));
  });

  it("drops a copy that was cancelled, and tells why one failed", async () => {
    await open(...PLATE);
    const { exportStep } = kernel;
    const answers: ((bytes: Uint8Array) => void)[] = [];
    // Holds back each answer, so that the test decides when an export ends. The original method is
    // put back before the answers are given.
    kernel.exportStep = () => new Promise((resolve) => void answers.push(resolve));
    for (let round = 0; round < 2; round += 1) {
      // In the second round this cancels a copy that is still waiting for its bytes.
      getState().cancel();
      start("transform.moveRotate", plate);
      unlink();
      getState().commit();
      // The second commit comes while the first still waits and must not start another export,
      // which is why two rounds make two answers and not four.
      getState().commit();
    }
    kernel.exportStep = exportStep;
    expect(answers).toHaveLength(2);
    // Valid or not, the bytes for the cancelled copy must add no step. The empty answer belongs to
    // the tool that is still open, and shows there as its problem.
    answers[0]?.(Uint8Array.of(1));
    answers[1]?.(new Uint8Array());
    await settled();
    expect(getState().features).toEqual(PLATE);
    expect(getState().activeTool).toMatchObject({ problem: "The unlinked copy failed: The copy could not be written" });
    expect(getState().activeTool).not.toHaveProperty("unlinking");
  });

  it("lets an agent make an unlinked copy, turned about its middle", async () => {
    await open(...PLATE);
    const agent = new ApiClient({ store: documentStore, kernel });
    expect(await agent.ask("body.copyUnlinked", { bodyId: "x" })).toMatchObject({ message: 'No body "x"' });
    expect(await agent.ask("body.copyUnlinked", { bodyId: plate.bodyId, rx: 90 })).toMatchObject({ committed: true });
    await settled();
    // Turned by 90° about the middle [20, 10, 3], the half sizes of 10 and 3 change places: 10 - 3
    // = 7 in Y and 3 - 10 = -7 in Z.
    expect(corner(1)).toEqual(near(0, 7, -7));
    agent.session.dispose();
  });

  it("edits a sketch in place until a step is built on it", async () => {
    // The id of the used sketch begins with that of the free one.
    await open(sketchStep("bas", rectangle([0, 0], 4, 4), { kind: "plane", plane: "XZ", offset: 0 }), ...PLATE);
    start("transform.moveRotate", sketch("bas"));
    // This shift has a part across the plane of the sketch, along Y. The whole sketch may follow
    // it, as no step is built on it, and the count of steps stays at 3.
    shift([1, 5, 2]);
    await finish();
    expect(getState().features).toHaveLength(3);
    expect(getState().evaluation.sketches[0]?.profiles[0]?.outline).toContainEqual(near(1, 5, 2));
    start("transform.moveRotate", sketch("base"));
    shift([0, 0, 5]);
    // The plate is built on this sketch, so the move becomes a step of its own. It records the
    // middle of the rectangle before and after.
    expect(await finish()).toMatchObject({
      name: "Translate 1",
      sketchIds: ["base"],
      from: [20, 10, 0],
      to: [20, 10, 5],
    });
  });

  it("keeps a profile in its plane", async () => {
    await open(...PLATE);
    const regionKey = getState().evaluation.sketches[0]?.profiles[0]?.key ?? "";
    start("transform.moveRotate", { ...sketch("base"), regionKey });
    // A single region can't leave the plane of its sketch. The 1 along Z stops the commit, and the
    // tool stays open for the shift within the plane that follows.
    shift([3, 0, 1]);
    getState().commit();
    expect(getState().activeTool).toMatchObject({ problem: expect.stringMatching(/^A profile moves within/u) });
    shift([3, 0, 0]);
    await finish();
    // The plate is built on the moved profile and goes along with it.
    expect(corner(0)).toEqual(near(3, 0, 0));
  });

  it("keeps what is built on the neighbour of a profile that is moved over it", async () => {
    const profile = { kind: "sketch", featureId: "discs", regions: ["circle0"] } as const;
    await open(sketchStep("discs", circles([0, 0, 5], [20, 0, 5])), extrudeStep("disc", "discs", { profile }));
    start("transform.moveRotate", { ...sketch("discs"), regionKey: "circle1" });
    // The second circle goes from 20 to 6 and now overlaps the first, since two radii of 5 reach
    // 10. The region that the step uses is cut up by this, but the step must still give the full
    // 25π × 10.
    shift([-14, 0, 0]);
    await finish();
    expect(volumes()).toEqual(near(250 * Math.PI));
  });
});

/**
 * Brings a selected face or edge into the form in which an agent names it.
 */
const ref = (item: ReturnType<typeof face | typeof edge>) => ({
  bodyId: item.bodyId,
  key: item.kind === "face" ? item.faceKey : item.edgeKey,
});

describe("an agent who names only what differs from the defaults", () => {
  const [top, rim] = [
    [20, 10, 6],
    [40, 10, 6],
  ] as const;
  const blend = (command: string, options: BlendOptions): object => {
    // Returns only the edges. The caller adds the sizes, under the names that the kind of step
    // uses.
    start(command, edge(rim));
    changeTool(isBlendTool, (tool) => ({ ...withBlendSize(tool, 2), ...options }));
    return { edges: [ref(edge(rim))] };
  };

  /** Each works the tool, and answers what the agent says. */
  const USES: Readonly<Record<string, () => object>> = {
    "a new body"() {
      // The circle at (0, 50) touches neither the plate nor the cube, so a new body is the default
      // and needs no mention.
      start("tools.extrude", sketch("pin"));
      drag(7);
      return { profile: { kind: "sketch", featureId: "pin" }, distance: 7 };
    },
    "a tapered face"() {
      start("tools.extrude", face(top));
      drag(3);
      changeExtrude((tool) => withExtrudeOptions(tool, { taper: 5 }));
      // Here the operation and the target are spelled out, unlike for the new body.
      return {
        profile: { kind: "face", face: ref(face(top)) },
        distance: 3,
        taper: 5,
        operation: "join",
        targetBodyId: plate.bodyId,
      };
    },
    "a fillet": () => ({ ...blend("tools.filletChamfer", {}), radius: 2 }),
    "a variable fillet": () => ({ ...blend("tools.filletChamfer", { radius2: 3 }), radius: 2, radius2: 3 }),
    "a chamfer": () => ({ ...blend("tools.chamfer", {}), distance: 2 }),
    "a shell"() {
      start("tools.shell", face(top));
      changeTool(isShellTool, (tool) => withThickness(tool, 2));
      return { faces: [ref(face(top))], thickness: 2 };
    },
    "a union"() {
      start("tools.union", plate, cube);
      return { operation: "union", targetBodyId: plate.bodyId, toolBodyIds: [cube.bodyId] };
    },
    "a move"() {
      start("transform.moveRotate", plate);
      shift([5, 0, 0]);
      return { bodyId: plate.bodyId, dx: 5 };
    },
    "a turned copy"() {
      start("transform.moveRotate", plate);
      changeTool(isMoveTool, (tool) => withCopy(withAngle(tool, 2, 30), true));
      // The pivot is the middle of the plate. It is named here because the turn depends on it,
      // whereas the plain move above leaves it out.
      return { bodyId: plate.bodyId, rz: 30, pivot: [20, 10, 3], copy: true };
    },
  };

  it.each(Object.entries(USES))("gets the tool's record of %s", async (_name, use) => {
    await open(...PLATE, ...CUBE, sketchStep("pin", circles([0, 50, 3])));
    // The parameters are taken before the tool is finished, while faces and edges are still looked
    // up in the model that it started on. After the undo, the agent works on that same model.
    const params = use();
    const byHand = await finish();
    getState().undo();
    await settled();
    const agent = new ApiClient({ store: documentStore, kernel });
    const answer = await agent.ask("feature.create", { kind: byHand?.kind, params });
    agent.session.dispose();
    expect(answer).toMatchObject({ committed: true });
    // Apart from the id the two records must be equal, so a default that only the tool or only the
    // agent fills in fails here.
    expect(getState().features.at(-1)).toEqual({ ...byHand, id: expect.any(String) });
  });
});

/** Of those that the cube and the step make. */
async function deleteSecondBody(step: FeatureRecord): Promise<void> {
  await open(...CUBE, step);
  const [, bodyId = ""] = getState().evaluation.bodies.map(({ id }) => id);
  // One body is selected, but the step that made it goes as a whole, and just the cube's steps are
  // left.
  start("transform.delete", { kind: "body", bodyId });
  expect(getState().features).toEqual(CUBE);
}

it("leaves the pieces of a split body in its folder, with which joints move them", async () => {
  await open(...PLATE, ...CUBE);
  const items = itemsStore.getState();
  // The items outlive a test. The state that was read before the changes is put back at the end,
  // also when an expectation fails.
  onTestFinished(() => items.setItemsMeta(items));
  const folders = [plate, cube].map(({ bodyId }) => items.createFolder({ keys: [`body:${bodyId}`] }));
  const split = { id: "cut", name: "Cut", suppressed: false, kind: "split", bodyId: plate.bodyId };
  getState().addFeature({ ...split, bodyIds: [cube.bodyId], plane: onXY(3) });
  await settled();
  const pieces = ["body:body:cut", "body:body:cut:102"];
  // Pairs each piece with the folder of the body that it was cut from. The keys say "body:" twice,
  // since they put it before an id that begins with it already.
  expect(itemsStore.getState().parent).toMatchObject(Object.fromEntries(pieces.map((key, i) => [key, folders[i]])));
  getState().undo();
  // The same cut again, now with the plane in a list of elements. The pieces get other ids and
  // must still land in the two folders.
  getState().addFeature({
    ...split,
    id: "cuts",
    bodyIds: [cube.bodyId],
    elements: [{ kind: "plane", plane: onXY(3) }],
  });
  await settled();
  expect(itemsStore.getState().parent).toMatchObject({
    "body:body:cuts": folders[0],
    "body:body:cuts:11001": folders[1],
  });
});

it("calls copies by the name that the user gave their original", async () => {
  await open(...CUBE);
  const items = itemsStore.getState();
  onTestFinished(() => items.setItemsMeta(items));
  items.renameBody(cube.bodyId, "Lid");
  const common = { suppressed: false, bodyIds: [cube.bodyId] };
  getState().addFeature({ ...common, id: "image", name: "Image", kind: "mirror", plane: onXY(-5), keepOriginal: true });
  await settled();
  const pattern = { kind: "linear", direction: { kind: "world", axis: "X" }, count: 2, spacing: 20 };
  // A count of 2 includes the original, so the row adds one body. Its name builds on that of the
  // mirrored body, which in turn builds on "Lid".
  getState().addFeature({ ...common, id: "row", name: "Row", kind: "pattern", bodyIds: ["body:image:0"], pattern });
  await settled();
  expect(withItemNames(getState().evaluation.bodies, itemsStore.getState()).map(({ name }) => name)).toEqual([
    "Lid",
    "Lid (mirror)",
    "Lid (mirror) (2)",
  ]);
});

it("leaves nothing to save when a copy of a renamed body, or a row of it, is undone", async () => {
  await open(...CUBE);
  const items = itemsStore.getState();
  onTestFinished(() => items.setItemsMeta(items));
  items.renameBody(cube.bodyId, "Lid");
  // The watcher starts after the renaming to "Lid", so that name belongs to what it takes as
  // unchanged.
  const changes = createChangeWatcher(documentStore);
  onTestFinished(changes.watch(() => {}));
  const common = { suppressed: false, bodyIds: [cube.bodyId] };
  const pattern = { kind: "linear", direction: { kind: "world", axis: "X" }, count: 2, spacing: 20 };
  getState().addFeature({ ...common, id: "image", name: "Image", kind: "mirror", plane: onXY(-5), keepOriginal: true });
  await settled();
  getState().addFeature({ ...common, id: "row", name: "Row", kind: "pattern", pattern });
  await settled();
  expect(changes.isChanged()).toBe(true);
  getState().undo();
  getState().undo();
  await settled();
  // Names that the copies brought into the items must go with them, or the undone document would
  // still count as changed. The renaming below shows that the watcher does look at names.
  expect(changes.isChanged()).toBe(false);
  items.renameBody(cube.bodyId, "Cover");
  expect(changes.isChanged()).toBe(true);
});

describe("the bodies of a pattern", () => {
  const pattern = {
    id: "row",
    name: "Row",
    suppressed: false,
    kind: "pattern",
    bodyIds: [cube.bodyId],
    pattern: { kind: "linear", direction: { kind: "world", axis: "X" }, count: 3, spacing: 20 },
  };

  it("get one folder where their original stood, but none when they come with a project", async () => {
    await open(...CUBE, pattern);
    expect(volumes()).toHaveLength(3);
    // Steps that come with the document make no folder; only the step added below does.
    expect(itemsStore.getState().folders).toEqual([]);
    await open(...CUBE);
    const outer = itemsStore.getState().createFolder({ keys: ["body:body:cube"] });
    getState().addFeature(pattern);
    await settled();
    const { folders, parent } = itemsStore.getState();
    expect(folders).toMatchObject([{ id: outer }, { name: "Row", featureId: "row" }]);
    const id = folders[1]?.id ?? "";
    // The folder of the row lies in the outer one, and the three bodies lie in the row's: one
    // entry for the outer folder and three for the inner.
    expect(Object.values(parent).toSorted()).toEqual([outer, id, id, id]);
    // The folder is deleted by hand, so undoing and redoing the step must not bring it back.
    itemsStore.getState().deleteFolder(id);
    getState().undo();
    await settled();
    getState().redo();
    await settled();
    expect(itemsStore.getState().folders).toHaveLength(1);
  });

  it("stay apart from their originals where these are parts that move on each other", async () => {
    await open(...PLATE, ...CUBE);
    const items = itemsStore.getState();
    onTestFinished(() => items.setItemsMeta(items));
    items.setItemsMeta(EMPTY_ITEMS_META);
    const [base, lid] = [plate, cube].map(({ bodyId }) => items.createFolder({ keys: [`body:${bodyId}`] }));
    const { assembly } = addComponent(currentAssembly(), base ?? "", "Base");
    commitAssembly(addComponent(assembly, lid ?? "", "Lid").assembly);
    getState().addFeature({ ...pattern, bodyIds: [plate.bodyId, cube.bodyId] });
    await settled();
    const { folders, parent } = itemsStore.getState();
    const row = folders.find(({ featureId }) => featureId === "row")?.id;
    expect(parent).toMatchObject({ "body:body:plate": base, "body:body:cube": lid });
    // Each of the two bodies gets two copies beside itself, which makes four. The originals stay
    // in the folders of their parts.
    expect(Object.values(parent).filter((id) => id === row)).toHaveLength(4);
  });

  it("are deleted with their step, once", async () => {
    await open(...CUBE, pattern);
    start(
      "transform.delete",
      ...getState()
        .evaluation.bodies.slice(1)
        .map(({ id }) => ({ kind: cube.kind, bodyId: id })),
    );
    expect(getState()).toMatchObject({ features: CUBE, selection: [] });
    getState().undo();
    // Two bodies of the same step are deleted in one go, and a single undo brings the step back.
    // Nothing more is left to undo.
    expect(getState()).toMatchObject({ features: [...CUBE, pattern], history: { canUndo: false } });
  });

  it("say what else goes with one of them, or comes back", async () => {
    const notices: string[] = [];
    setNotifier((text) => notices.push(text));
    onTestFinished(() => setNotifier(null));
    const plane = { kind: "plane", plane: "XY", offset: 5 };
    const split = { id: "split", name: "Halves", suppressed: false, kind: "split", bodyId: cube.bodyId, plane };
    // Four deletions give three notices: the plain extrusion has no other body that goes with it,
    // so nothing is said about it.
    await deleteSecondBody(pattern);
    await deleteSecondBody(split);
    await deleteSecondBody(extrudeStep("other", "square"));
    getState().importReferenceMesh(scannedTriangle);
    start("transform.delete", { kind: "mesh", meshId: scannedTriangle.id });
    expect(notices).toEqual([
      'Deleted "Row", and with it 1 other body. To drop one alone, subtract it from a body that it lies beside.',
      'Deleted "Halves". To drop a piece instead, subtract it from the one that stays.',
      `Deleted "${scannedTriangle.name}". Undo doesn't bring meshes back: import the file again.`,
    ]);
  });
});

it("offers first what fits the selection, and says why the rest doesn't", async () => {
  await open(...PLATE, ...CUBE, sketchStep("pin", circles([0, 50, 3])), extrudeStep("rod", "pin"));
  // The second edge belongs to the cube, so that the two rims can stand for edges of different
  // bodies.
  const [top, rim, otherRim] = [face([20, 10, 6]), edge([40, 10, 6]), edge([45, 20, 10], cube.bodyId)];
  expect(offers(top)[0]).toBe("tools.extrude");
  expect(offers(rim).slice(0, 2)).toEqual(["tools.filletChamfer", "tools.chamfer"]);
  expect(offers(plate).slice(0, 2)).toEqual(["transform.moveRotate", "tools.filletConcave"]);
  expect(offers(plate, cube).slice(0, 2)).toEqual(["transform.moveRotate", "tools.union"]);
  for (const [id, selection, reason] of [
    ["tools.extrude", [top, sketch("pin")], "Select a sketch profile or a body face to extrude."],
    ["tools.extrude", [sketch("base"), sketch("pin")], "Select a sketch profile or a body face to extrude."],
    ["tools.extrude", [face([0, 50, 5], "body:rod")], "Only planar faces can be extruded."],
    ["tools.chamfer", [rim, otherRim], "Select one or more edges of one body."],
    ["tools.shell", [top, rim], "Select the faces of one body to open."],
    ["tools.union", [plate, cube, top], "Select two or more bodies; the first one selected is kept."],
    ["tools.filletConvex", [plate, cube], "Select one body; all its convex edges are rounded."],
  ] as const) {
    // Checks the whole verdict, so the wording of a reason is part of what these cases fix.
    expect(getCommand(id)?.availability({ ...getState(), selection })).toEqual({ enabled: false, reason });
  }
});

it("says already beside the preview that a ring can't join the face it only touches", async () => {
  await open(...PLATE);
  start("add.torus", face([20, 10, 6]));
  getState().updateFeatureDraft((draft) => ({ ...draft, operation: "join" }));
  await settled();
  const previewError = expect.stringContaining("parts of the result would only touch in a line");
  // The message must come with the preview, before a commit is tried, and the document still has
  // only the plate.
  expect(getState()).toMatchObject({ features: PLATE, activeTool: { previewError } });
});
