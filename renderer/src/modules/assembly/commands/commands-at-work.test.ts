/*
 * Runs the assembly commands as a user would: a test loads feature steps, selects faces or bodies,
 * runs a command or fills in its tool card, and reads the outcome from the document, the evaluated
 * bodies or the scene. The kernel, the stores and the last notice are shared by all tests and set
 * up once, so each test starts by opening a document of its own. Every change to the solids has to
 * settle before the places of bodies and axes are read. Most tests then change the model
 * underneath a joint or pose, and check that it still holds.
 */
import { createHash } from "node:crypto";
import { beforeAll, beforeEach, describe, expect, it, vi } from "vitest";

import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { EMPTY_ASSEMBLY, type AssemblyJoint, type JointLimits } from "#foundation/model/assembly/assembly-document.ts";
import { updateCoupling } from "#foundation/model/assembly/edits/couplings.ts";
import { removeJoint, updateJoint } from "#foundation/model/assembly/edits/joints.ts";
import { bestThreadCrest } from "#foundation/model/crests/cylinder-crest.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { EMPTY_ITEMS_META, itemsMetaOf } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { getHost } from "#interface/host/get-host.ts";
import { toolCardMoreStore } from "#interface/tool-card/tool-card-more-store.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { applyPoseValues, isPosed } from "#store/assembly/live-pose.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules, startModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { boxAndLid } from "#test/support/kernel/box-and-lid.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { circles, extrudeStep, faceRef, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ScriptedHost } from "#test/support/program/scripted-host.ts";
import { studyOf } from "#test/support/values/mechanisms.ts";
import { near } from "#test/support/values/near.ts";

import { assemblyModule } from "../assembly-module.ts";
import { jointToolStore, startJointTool } from "../joint-tool-store.ts";
import { instanceCard } from "../tools/instance-card.ts";
import { jointCard } from "../tools/joint-card.ts";
import { routeJointToolPick } from "../tools/joint-picks.ts";

// Vitest lifts this above the imports, so that modules loaded by them get the mocked function; it
// answers the scripted host only from beforeAll on.
vi.mock("#interface/host/get-host.ts");

const { getState } = documentStore;
const host = new ScriptedHost();
/**
 * Holds the latest notice only, and is not emptied between tests, so a test has to read it after a
 * command that gives one.
 */
let notice = "";

// Opening the kernel may take long, hence the two minutes, and it is done once. Kernel, module and
// notifier must all be in place before the first document is opened.
beforeAll(async () => {
  const kernel = await openModelKernel({ operations: { writeStep } });
  registerDocumentModel();
  installModules([assemblyModule]);
  getState().attachKernel(kernel);
  startModules([assemblyModule], { kernel, workers: false });
  setNotifier((text) => (notice = text));
  vi.mocked(getHost).mockReturnValue(host);
}, 120_000);

/**
 * Waits for the reactions to a change before it waits for the store, so that what a reaction sets
 * going is waited for too.
 */
async function settled(): Promise<void> {
  await everybodyReacted();
  await getState().whenSettled();
}

/**
 * Folders and names are kept in a store of their own, so they are emptied here along with loading
 * the steps; else those of the test before could be counted.
 */
async function open(steps: readonly FeatureRecord[]): Promise<void> {
  getState().loadDocument(steps);
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
  await settled();
}

const body = (name: string): SelectionItem => ({ kind: "body", bodyId: `body:${name}` });
const evaluated = (name: string) => findBody(getState().evaluation, `body:${name}`);

/**
 * Takes the first face with that surface. Its key is given twice, because a selection calls it
 * faceKey and a pick of the joint tool calls it key; so the same object serves for both. Without
 * such a face the key is empty.
 */
function faceOf(name: string, surface: string) {
  const key = evaluated(name)?.faces.find((face) => face.surface === surface)?.key ?? "";
  return { kind: "face", bodyId: `body:${name}`, key, faceKey: key } as const;
}

/** Answers why the command is disabled, or runs it. */
function run(name: string, ...selection: readonly SelectionItem[]): string | undefined {
  // A call without items clears the selection, so nothing is left over from the command before.
  getState().setSelection(selection);
  const id = `assembly.${name}`;
  return runCommandIfEnabled(id) ? undefined : findCommand(id)?.availability(getState()).reason;
}

function option<Kind extends ToolOption["kind"]>(kind: Kind, id: string): Extract<ToolOption, { kind: Kind }> {
  // Read anew on each call, so the options show what the last change made of the card. The joint
  // tool goes before the instance tool, and a missing option throws, by which a test can also
  // prove that it is absent.
  const { jointTool, instanceTool } = jointToolStore.getState();
  const card = jointTool ? jointCard(jointTool) : instanceTool && instanceCard(instanceTool);
  const found = card?.options.find(
    (each): each is Extract<ToolOption, { kind: Kind }> => each.kind === kind && each.id === id,
  );
  if (!found) throw new Error(`The card has no ${kind} "${id}"`);
  return found;
}

const done = (): void => option("action", "done").onRun();
/**
 * A transform that moves nothing. Tests spread it and set just the one field that they need, such
 * as rz: 180; the pivot stays at the origin.
 */
const STAYING = { dx: 0, dy: 0, dz: 0, rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], copy: false };
const mirrored = (id: string, plane: string, ...names: readonly string[]) =>
  stepOf("mirror", id, {
    bodyIds: names.map((name) => `body:${name}`),
    plane: { kind: "plane", plane, offset: 0 },
    keepOriginal: false,
  });
/** Of the only joint, which lies along an axis of the world. */
const sense = () =>
  currentAssemblyScene()
    .axes.axes.get("joint-1")
    ?.direction.reduce((sum, part) => sum + part);
/**
 * Sorted, so that the comparison doesn't hang on the order in which the bodies got their owners.
 */
const partBodies = () => [...currentAssemblyScene().membership.ownerOf.keys()].toSorted();
const originX = () => currentAssemblyScene().axes.axes.get("joint-1")?.origin[0];
const alongX = { kind: "linear", direction: { kind: "world", axis: "X" } };
const joinedToPlate = (id: string, ...toolBodyIds: readonly string[]) =>
  stepOf("boolean", id, { operation: "union", targetBodyId: "body:plate", toolBodyIds });
const hinge = (changes: object) => [partStep("pinHinge", { id: "hinge", ...changes })];
/**
 * The first post counts as one of them: a count of 3 and a spacing of 15 put posts at x = 0, 15
 * and 30.
 */
const row = (count: number, spacing: number) =>
  stepOf("pattern", "row", { bodyIds: ["body:post"], pattern: { ...alongX, count, spacing } });
/** The right one of two equal posts. */
const wheelOnPost = [
  sketchStep("outline", rectangle([-50, -10], 120, 20)),
  extrudeStep("plate", "outline", { distance: 5 }),
  sketchStep("p", circles([0, 0, 2])),
  extrudeStep("post", "p", { distance: 15 }),
  row(2, 30),
  stepOf("pattern", "left", { bodyIds: ["body:post"], pattern: { ...alongX, count: 2, spacing: -30 } }),
  joinedToPlate("posts", "body:post", "body:row:1"),
  sketchStep("w", circles([30, 0, 8])),
  extrudeStep("wheel", "w", { distance: 3 }),
];
/**
 * Half a turn about the origin takes the post from x = 30 to x = -30, just where the third post
 * was, and that one to 30. An axis that went by the place alone would end up on the wrong post.
 */
const turnedWithWheel = stepOf("transform", "turn", {
  ...STAYING,
  bodyId: "body:plate",
  bodyIds: ["body:wheel"],
  rz: 180,
});
function joinWheelToPost(): void {
  // The posts stand at x = 0 and 30, so a centroid beyond 29 is the right one. The key has to be
  // looked up, as both posts are faces of the same plate by now.
  const post = evaluated("plate")?.faces.find(({ centroid, surface }) => surface === "cylinder" && centroid[0] > 29);
  run("joint", faceOf("wheel", "cylinder"), { kind: "face", bodyId: "body:plate", faceKey: post?.key ?? "" });
  done();
}
const disc = (id: string, x: number, radius: number, distance: number) => [
  sketchStep(`${id}-outline`, circles([x, 0, radius])),
  extrudeStep(id, `${id}-outline`, { distance }),
];
/**
 * The knob stands 5 beside the common middle of pin and wheel, so that a turn of the wheel can be
 * seen in the knob's place.
 */
const crank = (x: number) => [...disc("pin", x, 2, 10), ...disc("wheel", x, 9, 4), ...disc("knob", x + 5, 1, 8)];
/**
 * Its corner lies at x, so plates at 0 and 40 touch along the line x = 40.
 */
const plate = (id: string, x: number) => [
  sketchStep(`${id}-outline`, rectangle([x, 0], 40, 20)),
  extrudeStep(id, `${id}-outline`, { distance: 5 }),
];
/**
 * Only opens the tool, with both picks made; nothing is in the document until done() is called.
 */
const startHinge = () => run("joint", faceOf("lid", "cylinder"), faceOf("box", "cylinder"));

/** Turns its wheel on the pin, and the knob on the wheel. Answers the steps that this leaves. */
async function poseCrank() {
  // The joints get their ids in the order of making, which the pose values below rely on: joint-1
  // is the wheel on the pin, joint-2 the knob on the wheel.
  run("joint", faceOf("wheel", "cylinder"), faceOf("pin", "cylinder"));
  done();
  run("joint", faceOf("knob", "cylinder"), faceOf("wheel", "cylinder"));
  option("choice", "kind").onChange("revolute");
  done();
  applyPoseValues({ "joint-1": 90, "joint-2": 180 });
  run("applyPose");
  await settled();
  return getState().features.slice(-2);
}

describe("with a box and a lid", { timeout: 120_000 }, () => {
  // Tests that need other solids open them on top of this, which replaces the box and the lid.
  beforeEach(() => open(boxAndLid()), 120_000);

  it("makes and takes back the folders of a joint's parts with it, but leaves those of deleted parts", () => {
    startHinge();
    done();
    const { parent } = itemsStore.getState();
    expect(Object.keys(parent)).toHaveLength(2);
    // The folders go with the joint in one undo, though they are kept in another store, and come
    // back the same with the redo.
    getState().undo();
    expect(itemsMetaOf(itemsStore.getState())).toEqual(EMPTY_ITEMS_META);
    getState().redo();
    expect(itemsStore.getState().parent).toEqual(parent);

    // Taking away the whole assembly leaves both folders. The joint made after that has to do with
    // these: there are still two, not four.
    getState().commitAssemblyDocument({ assembly: EMPTY_ASSEMBLY });
    expect(itemsStore.getState().folders).toHaveLength(2);
    startHinge();
    done();
    expect(currentAssembly().joints).toHaveLength(1);
    expect(itemsStore.getState().folders).toHaveLength(2);
  });

  it("proposes without making anything, and commits the chosen options as one step", () => {
    run("joint");
    // The button is looked at before each pick, so it is seen disabled with none, one and two of
    // them. Two picks on the lid are not enough, since a joint needs a second part.
    for (const pick of [faceOf("lid", "plane"), faceOf("lid", "cylinder"), faceOf("box", "cylinder")]) {
      expect(option("action", "done").disabled).toBe(true);
      routeJointToolPick(pick);
    }
    // The kind is proposed already, but no folder exists: a proposal leaves the items alone.
    expect([option("choice", "kind").value, itemsStore.getState().folders]).toEqual(["revolute", []]);

    expect(option("note", "reason").text).toMatch(/: a revolute joint$/u);

    option("choice", "kind").onChange("screw");
    // The reason explains the automatic choice, so it goes when a kind is chosen by hand. The note
    // comes back as an error once done is pressed without a lead, and the tool stays open.
    expect(() => option("note", "reason")).toThrow("The card has no note");
    done();
    expect(option("note", "reason")).toMatchObject({
      tone: "error",
      text: "A screw joint needs its lead (mm per turn)",
    });
    // Limits are dropped when the kind becomes a slider, and have to be switched on again after
    // going back to auto. The last switch also opens the further options of the card.
    option("choice", "kind").onChange("auto");
    option("toggle", "reverse").onChange(true);
    option("toggle", "limited").onChange(true);
    option("choice", "kind").onChange("slider");
    expect(option("toggle", "limited").value).toBe(false);
    option("choice", "kind").onChange("auto");
    option("toggle", "limited").onChange(true);
    expect(toolCardMoreStore.getState().open["assembly.joint"]).toBe(true);
    option("number", "lo").onCommit(-20);
    done();
    expect(jointToolStore.getState().jointTool).toBeNull();
    // The lower limit is the -20 typed in, while 90 is the upper one that the card had. The
    // direction points to -x because of the reverse toggle.
    expect(currentAssembly()).toMatchObject({
      components: [{ name: "Lid" }, { name: "Box" }],
      joints: [{ kind: "revolute", lastAxis: { direction: near([-1, 0, 0]) }, limits: { value: [-20, 90] } }],
    });
    // One undo takes away the components together with the joint, which shows that all was
    // committed as one step.
    getState().undo();
    expect(currentAssembly().components).toEqual([]);
  });

  it("gives a joint that lost its axis a new one in the same sense", async () => {
    startHinge();
    done();
    // Without the step "pin" the face that gave the axis is gone, so the joint stays in the
    // document but is listed as missing its axis.
    getState().setSuppressed("pin", true);
    await settled();
    expect(currentAssemblyScene().axes.missing).toEqual(["joint-1"]);
    startJointTool({ fixJointId: "joint-1" });
    // An edge that doesn't exist is answered with a note, and the tool goes on waiting for a
    // usable pick.
    routeJointToolPick({ kind: "edge", bodyId: "body:box", key: "none" });
    expect(option("note", "problem").text).toBe("That face or edge is gone: pick another one");
    routeJointToolPick(faceOf("lid", "cylinder"));
    done();
    const axis = currentAssemblyScene().axes.axes.get("joint-1");
    // Where along its line the origin lies doesn't matter, so x is left out. The direction has to
    // be +x as before, or the lid would open the other way.
    expect([axis?.origin.slice(1), axis?.direction]).toEqual([near([-1, 22], 3), near([1, 0, 0])]);
  });

  it("goes on moving a part that is united with a loose body, until that is undone", async () => {
    startHinge();
    done();
    const grip = [sketchStep("g", circles([20, 30, 3]), onXY(18)), extrudeStep("grip", "g", { distance: 12 })];
    for (const step of grip) getState().addFeature(step);
    await settled();
    // The loose grip is the target, so the lid's body ends in the union and the grip is what
    // remains. It has to take over the lid's place in the part; undo gives the lid back its own,
    // and redo hands it over once more.
    const union = { operation: "union", targetBodyId: "body:grip", toolBodyIds: ["body:lid"] };
    getState().addFeature(stepOf("boolean", "join", union));
    await settled();
    const joined = [evaluated("lid"), partBodies()];
    getState().undo();
    await settled();
    expect([joined, partBodies()]).toEqual([
      [undefined, ["body:box", "body:grip"]],
      ["body:box", "body:lid"],
    ]);
    getState().redo();
    await settled();
    expect(partBodies()).toEqual(["body:box", "body:grip"]);
  });

  it("keeps a wheel on its pin when the pin's circle is drawn anew", async () => {
    const wheel = [sketchStep("w", circles([30, 0, 9])), extrudeStep("wheel", "w", { distance: 4 })];
    const pin = extrudeStep("pin", "p", { distance: 10 });
    await open([...wheel, sketchStep("p", circles([30, 0, 2])), pin]);
    run("joint", faceOf("wheel", "cylinder"), faceOf("pin", "cylinder"));
    done();
    // The new circle has another curve name and a radius of 3 instead of 2. Only its middle at x =
    // 30 is the same, and that is where the axis has to be found.
    const anew = { kind: "circle", center: "middle", radius: 3 } as const;
    const redrawn = sketchStep("p", { points: { middle: [30, 0] }, curves: { anew } });
    getState().commitDocumentChange([...wheel, redrawn, pin]);
    await settled();
    expect([currentAssemblyScene().axes.missing, originX()]).toEqual([[], expect.closeTo(30)]);
  });

  it("opens a box that was turned over or mirrored the same way, seen from the box", async () => {
    startHinge();
    done();
    // The hinge lies along x, so the sum of the direction's parts is 1 or -1 and shows which way
    // it points.
    const upright = sense() ?? 0;
    const [bodyId, ...bodyIds] = ["body:box", "body:lid"];
    getState().addFeature(stepOf("transform", "turn", { bodyId, bodyIds, ...STAYING, ry: 180 }));
    await settled();
    expect(sense()).toBeCloseTo(-upright);
    getState().undo();
    await settled();
    expect(sense()).toBeCloseTo(upright);
    getState().redo();
    await settled();
    expect(sense()).toBeCloseTo(-upright);
    // A mirror in XZ leaves a line along x where it is, but reverses each turn about it. So the
    // axis must be flipped for the lid to open as before, which brings back the sense from before
    // the half turn.
    getState().addFeature(mirrored("mirror", "XZ", "box", "lid"));
    await settled();
    expect(sense()).toBeCloseTo(upright);
  });

  it("opens a hinge the same way when it is turned and gets more knuckles in one step", async () => {
    await open(hinge({ knuckles: 3 }));
    run("joint", faceOf("hinge:1", "cylinder"), faceOf("hinge", "cylinder"));
    done();
    const before = sense() ?? 0;
    // Turning and adding knuckles in one change leaves no equal sets of faces to compare, so the
    // motion can't be read from the body as a whole. Half a turn still has to reverse the axis.
    getState().commitDocumentChange(hinge({ knuckles: 5, rotation: 180 }));
    await settled();
    expect(sense()).toBeCloseTo(-before);
  });

  it("turns a wheel on a plain pin the same way when the pin alone, or all of it, is mirrored in place", async () => {
    const wheel = [sketchStep("w", circles([0, 0, 9])), extrudeStep("wheel", "w", { distance: 4 })];
    // Being symmetric, the pin reaches from z = -5 to 5 and lands on itself in either mirror, so
    // its shape and place look as if nothing had happened.
    const pin = [sketchStep("p", circles([0, 0, 2])), extrudeStep("pin", "p", { distance: 10, symmetric: true })];
    await open([...wheel, ...pin]);
    run("joint", faceOf("wheel", "cylinder"), faceOf("pin", "cylinder"));
    done();
    const before = sense();
    // The first two leave the wheel alone, so it must go on turning as it did. The third mirrors
    // both across their axis, which doesn't change the sense of a turn about it.
    const steps = [mirrored("a", "XY", "pin"), mirrored("b", "XZ", "pin"), mirrored("c", "XY", "pin", "wheel")];
    const senses = [];
    for (const step of steps) {
      getState().addFeature(step);
      // oxlint-disable-next-line no-await-in-loop -- each mirrors what the one before left
      await settled();
      senses.push(sense());
    }
    expect([getState().evaluation.errors, senses]).toEqual([{}, steps.map(() => before)]);
  });

  it("leaves a wheel on its own one of two equal posts when all is turned, or gets a third", async () => {
    await open(wheelOnPost);
    joinWheelToPost();
    const places = [];
    // The third post changes how many faces share the name, and the turn changes their places. The
    // axis stays at 30 after the first, goes to -30 with the second, and is back at 30 after one
    // undo.
    for (const step of [joinedToPlate("more", "body:left:1"), turnedWithWheel]) {
      getState().addFeature(step);
      // oxlint-disable-next-line no-await-in-loop -- each goes on from the one before
      await settled();
      places.push(originX());
    }
    getState().undo();
    await settled();
    expect([getState().evaluation.errors, ...places, originX()]).toEqual([{}, ...near([30, -30, 30])]);
  });

  it("leaves a wheel on the post that it got while the History was rolled back, also after undo", async () => {
    await open([...wheelOnPost, joinedToPlate("more", "body:left:1"), turnedWithWheel]);
    const places: unknown[] = [];
    const rollBackBefore = async (step: string | null) => {
      getState().setRollback(step);
      await settled();
      places.push(originX());
    };
    // Behind this bar the plate has two posts and isn't turned yet, so the joint is made on a
    // plate other than the one that the whole History gives.
    await rollBackBefore("more");
    joinWheelToPost();
    getState().addFeature(sketchStep("another", circles([0, 0, 3])));
    await settled();
    await rollBackBefore(null);
    getState().undo();
    await settled();
    places.push(originX());
    await rollBackBefore("more");
    // The first place is undefined, as no joint exists then. With all steps active the post is at
    // -30, before and after the undo of the sketch, and rolled back it is at 30 again.
    expect(places).toEqual([undefined, ...near([-30, -30, 30])]);
  });

  it("leaves a wheel on its own post of a pattern, and waits for that while there are fewer", async () => {
    const posts = joinedToPlate("posts", "body:post", "body:row:1", "body:row:2");
    // Puts a row of three, 15 apart, in place of the two posts, and unites all of them with the
    // plate. The post at x = 30 is now the third.
    await open(wheelOnPost.map((step) => [row(3, 15), posts].find(({ id }) => id === step.id) ?? step));
    joinWheelToPost();
    const places = [];
    // The third post of four, 10 apart, is at 2 × 10 = 20. With two posts there is no third, so
    // the axis is missing rather than moved to a neighbour. When it returns with a spacing of 18,
    // it is at 2 × 18 = 36.
    for (const changed of [row(4, 10), row(2, 15), row(3, 18)]) {
      getState().commitDocumentChange(getState().features.map((step) => (step.id === "row" ? changed : step)));
      // oxlint-disable-next-line no-await-in-loop -- each goes on from the one before
      await settled();
      places.push(originX());
    }
    expect(places).toEqual([expect.closeTo(20), undefined, expect.closeTo(36)]);
  });

  it("lets a drawer slide along an edge also once that is rounded, and sharp again", async () => {
    const rail = [sketchStep("r", rectangle([0, 0], 60, 20)), extrudeStep("rail", "r", { distance: 5 })];
    const drawer = [sketchStep("d", rectangle([5, 5], 20, 10), onXY(5)), extrudeStep("drawer", "d", { distance: 8 })];
    await open([...rail, ...drawer]);
    // The middle of the long top edge at the front of the rail, which is 60 long, 20 wide and 5
    // high.
    const edge = evaluated("rail")?.edges.find(({ midpoint }) => String(midpoint) === "30,0,5");
    run("joint", faceOf("drawer", "plane"), { kind: "edge", bodyId: "body:rail", edgeKey: edge?.key ?? "" });
    option("choice", "kind").onChange("slider");
    done();
    const [joint] = currentAssembly().joints;
    const edges = joint?.axis?.kind === "edge" ? [joint.axis.edge] : [];
    // Rounds the very edge on which the axis lies, so that it no longer exists as such. The
    // sliding direction must stay +x, without errors, and also when the fillet is suppressed and
    // the sharp edge is back.
    getState().addFeature(stepOf("fillet", "round", { edges, radius: 2 }));
    await settled();
    const rounded = [getState().evaluation.errors, sense()];
    getState().setSuppressed("round", true);
    await settled();
    expect([...rounded, sense()]).toEqual([{}, ...near([1, 1])]);
  });

  it("keeps two plates hinged at their common edge when that is rounded on one of them", async () => {
    await open([...plate("foot", 0), ...plate("back", 40)]);
    // The top edge of the foot at x = 40, where the back begins: both plates have an edge on this
    // line.
    const edge = evaluated("foot")?.edges.find(({ midpoint }) => String(midpoint) === "40,10,5");
    run("joint", faceOf("back", "plane"), { kind: "edge", bodyId: "body:foot", edgeKey: edge?.key ?? "" });
    option("choice", "kind").onChange("revolute");
    done();
    const [joint] = currentAssembly().joints;
    const edges = joint?.axis?.kind === "edge" ? [joint.axis.edge] : [];
    getState().addFeature(stepOf("fillet", "round", { edges, radius: 2 }));
    await settled();
    const axis = currentAssemblyScene().axes.axes.get("joint-1");
    // The fillet takes the edge away from the foot alone. The axis still goes through the old
    // corner and not through the rounded face, or the plates would part when they turn.
    expect([getState().evaluation.errors, axis?.origin]).toEqual([{}, near([40, 10, 5], 3)]);
  });

  it("lifts a sleeve off its pin in the mirror too, and counts its turn the other way round", async () => {
    const sleeve = [sketchStep("s", circles([0, 0, 9])), extrudeStep("sleeve", "s", { distance: 4 })];
    const pin = [sketchStep("p", circles([0, 0, 2])), extrudeStep("pin", "p", { distance: 10 })];
    await open([...sleeve, ...pin]);
    run("joint", faceOf("sleeve", "cylinder"), faceOf("pin", "cylinder"));
    option("choice", "kind").onChange("cylindrical");
    done();
    // A cylindrical joint has two values, and only the turn changes its sign in the mirror, so
    // each is set to something other than 0.
    const values = { "joint-1.turn": 60, "joint-1.travel": 5 };
    const { joints, ...others } = currentAssembly();
    const limits: JointLimits = { turn: [-30, 200], travel: [0, 15] };
    const poses = [{ id: "pose-1", name: "Off", values }];
    const gears = { "joint-1.turn": 90 };
    const couplings = [{ id: "coupling-1", name: "Drive", gears }];
    const motionStudies = [studyOf([{ dof: "joint-1.turn", expr: "30 * t" }])];
    // Limits, a saved pose, a coupling and a motion study all speak of the same turn, so all four
    // have to follow when its sign changes.
    const assembly = { ...others, joints: joints.map((joint) => withFields(joint, { limits })), poses, couplings };
    getState().commitAssemblyDocument({ assembly, motionStudies });
    const upright = [sense(), getState().assemblyDocument];
    getState().addFeature(mirrored("mirror", "XY", "sleeve", "pin"));
    await settled();
    // The axis is reversed so that a positive travel still lifts the sleeve off; the minus makes
    // it comparable with the sense before.
    const inMirror = [-(sense() ?? 0), getState().assemblyDocument];
    // With the axis reversed, a turn counts the other way: the limits -30 to 200 become -200 to
    // 30, with their ends swapped so that the lower one stays first. 60 becomes -60 and 90 becomes
    // -90, the expression is negated, and the travel stays as it was.
    expect(inMirror).toMatchObject([
      upright[0],
      {
        assembly: {
          joints: [{ limits: { turn: [-200, 30], travel: [0, 15] } }],
          poses: [{ values: { ...values, "joint-1.turn": -60 } }],
          couplings: [{ gears: { "joint-1.turn": -90 } }],
        },
        motionStudies: [{ tracks: [{ expr: "-(30 * t)" }] }],
      },
    ]);
    getState().undo();
    await settled();
    // Both the solids and the assembly document return with a single undo, and change together
    // again with the redo.
    expect([sense(), getState().assemblyDocument]).toEqual(upright);
    getState().redo();
    await settled();
    expect([-(sense() ?? 0), getState().assemblyDocument]).toEqual(inMirror);
  });

  it("closes its tools with the document", async () => {
    startHinge();
    // The tool is still open with picks on bodies that the empty document no longer has.
    await open([]);
    expect(jointToolStore.getState().jointTool).toBeNull();
    expect(run("joint")).toBe("A joint connects two parts: model a second body first.");
  });

  it("makes, grounds and copies a component", async () => {
    expect(run("ground", body("box"))).toBe("Select a body of a component.");
    run("makeComponent", body("box"));
    expect(notice).toBe('Component "Box" made: its bodies move as one.');
    expect(run("makeComponent", body("box"))).toBe("The selected bodies already are in a component.");
    for (const name of ["ground", "printInPlace"]) run(name, faceOf("box", "plane"));
    expect(currentAssembly().components).toMatchObject([{ grounded: true, print: "inPlace" }]);

    run("instance", body("box"));
    // A broken number is rounded, so 2.6 gives three copies.
    option("number", "count").onCommit(2.6);
    option("number", "stepZ").onCommit(1);
    done();
    await settled();
    // The box and the lid come first in the list, so the copies start at index 2. Each is 45
    // further along x, by the step that the card proposed, and 1 higher, by the one typed in.
    const copies = getState().evaluation.bodies.slice(2);
    expect(copies.map(({ min }) => [min[0], min[2]])).toEqual([near([45, 1], 2), near([90, 2], 2), near([135, 3], 2)]);
    // A copy belongs to its instance step and not to a component, so it can't be grounded.
    expect(run("ground", { kind: "body", bodyId: copies[0]?.id ?? "" })).toBe("Select a body of a component.");
  });

  it("applies a pose, or leaves it", async () => {
    startHinge();
    done();
    expect(run("applyPose")).toBe("Pose the assembly first (Joints panel sliders).");
    applyPoseValues({ "joint-1": 10 });
    // Drops the live pose without making a step. Applying it writes the turn into the model
    // instead: the lid then reaches up to 53, and the live pose is gone as well, or the lid would
    // be turned twice.
    run("resetPose");
    expect(isPosed()).toBe(false);
    applyPoseValues({ "joint-1": 90 });
    run("applyPose");
    await settled();
    expect([isPosed(), evaluated("lid")?.max[2]]).toEqual([false, expect.closeTo(53, 2)]);
  });

  it("holds posed parts at their joints when their places change afterwards", async () => {
    await open(crank(30));
    const turned = await poseCrank();
    // The steps left by the pose stay the same, while the solids before them move from x = 30 to
    // 50. Had they kept the old axis, wheel and knob would swing about x = 30.
    getState().commitDocumentChange([...crank(50), ...turned]);
    await settled();
    const middles = ["wheel", "knob"].map((name) => {
      const { min = [0, 0, 0], max = [0, 0, 0] } = evaluated(name) ?? {};
      // The wheel stays around x = 50, and the quarter turn brings the knob from 5 beside it along
      // x to 5 beside it along y. The absolute value leaves open on which side.
      return [(min[0] + max[0]) / 2, Math.abs(min[1] + max[1]) / 2];
    });
    expect(middles).toEqual([near([50, 0], 2), near([50, 5], 2)]);
  });

  it("turns posed parts with their joints when those are tilted afterwards", async () => {
    const [bodyId, ...bodyIds] = ["body:pin", "body:wheel", "body:knob"];
    const tilted = (rx: number) => [...crank(0), stepOf("transform", "tilt", { bodyId, bodyIds, ...STAYING, rx })];
    await open(tilted(0));
    const turned = await poseCrank();
    const corners: unknown[] = [];
    // Upright, the knob takes up y = -6 to -4 and z = 0 to 8. A tilt of 90 about x turns y and z
    // into -z and y, so its lowest corner is at -8 and -6; at 180 it is at 4 and -8. The last 0
    // shows that nothing of the tilts is left over.
    for (const angle of [0, 90, 180, 0]) {
      getState().commitDocumentChange([...tilted(angle), ...turned]);
      // oxlint-disable-next-line no-await-in-loop -- one after the other
      await settled();
      corners.push(evaluated("knob")?.min);
    }
    expect(corners).toEqual([near([-1, -6, 0], 2), near([-1, -8, -6], 2), near([-1, 4, -8], 2), near([-1, -6, 0], 2)]);
  });

  it("keeps a posed hinge open and a posed drawer on its rail when they are turned afterwards", async () => {
    const cornersTurned = async (name: string, turned: (angle: number) => readonly FeatureRecord[]) => {
      run("applyPose");
      await settled();
      // The pose is a single step here. It is put behind the turned solids each time, unchanged,
      // so its axis has to follow them.
      const posed = getState().features.slice(-1);
      const corners: unknown[] = [];
      for (const angle of [0, 90, 180]) {
        getState().commitDocumentChange([...turned(angle), ...posed]);
        // oxlint-disable-next-line no-await-in-loop -- one after the other
        await settled();
        corners.push(evaluated(name)?.max);
      }
      return corners;
    };
    await open(hinge({}));
    run("joint", faceOf("hinge:1", "cylinder"), faceOf("hinge", "cylinder"));
    done();
    applyPoseValues({ "joint-1": 90 });
    const hinges = await cornersTurned("hinge:1", (rotation) => hinge({ rotation }));
    // The height of 23.35 is the same at each angle: the leaf stands open, and a turn about the
    // vertical can't alter that.
    expect(hinges).toEqual([near([34, 0, 23.35]), near([50, -16, 23.35]), near([34, 0, 23.35])]);

    const drawer = [...disc("drawer", 10, 5, 8), ...plate("rail", 0)];
    const [bodyId, ...bodyIds] = ["body:rail", "body:drawer"];
    const turned = (rz: number) => [...drawer, stepOf("transform", "turn", { ...STAYING, bodyId, bodyIds, rz })];
    await open(turned(0));
    const edge = evaluated("rail")?.edges.find(({ midpoint }) => String(midpoint) === "20,0,5");
    run("joint", faceOf("drawer", "plane"), { kind: "edge", bodyId: "body:rail", edgeKey: edge?.key ?? "" });
    option("choice", "kind").onChange("slider");
    done();
    applyPoseValues({ "joint-1": 30 });
    // The slide of 30 takes the drawer's middle from x = 10 to 40, and its radius of 5 reaches to
    // 45. A quarter turn puts the middle at y = 40, and half a turn at x = -40, so the greatest x
    // is then -35.
    expect(await cornersTurned("drawer", turned)).toEqual([near([45, 5, 8]), near([5, 45, 8]), near([-35, 5, 8])]);
  });

  it("slides a drawer the same way out of its cabinet when all is turned, also along an axis of the world", async () => {
    await open([...disc("drawer", 10, 5, 8), ...plate("rail", 0)]);
    const edge = evaluated("rail")?.edges.find(({ midpoint }) => String(midpoint) === "20,0,5");
    run("joint", faceOf("drawer", "plane"), { kind: "edge", bodyId: "body:rail", edgeKey: edge?.key ?? "" });
    option("choice", "kind").onChange("slider");
    done();
    const axis = { kind: "world", axis: "X" } as const;
    // Replaces the picked edge by an axis of the world, which no body carries along when it is
    // turned.
    const joints = mapChanged(currentAssembly().joints, (joint) => withFields(joint, { axis }));
    commitAssembly({ ...currentAssembly(), joints });
    const directions: unknown[] = [];
    for (const [id, rz] of Object.entries({ quarter: 90, more: 30 })) {
      const [bodyId, ...bodyIds] = ["body:rail", "body:drawer"];
      getState().addFeature(stepOf("transform", id, { ...STAYING, bodyId, bodyIds, rz }));
      // oxlint-disable-next-line no-await-in-loop -- one after the other
      await settled();
      directions.push(currentAssemblyScene().axes.axes.get("joint-1")?.direction);
    }
    getState().undo();
    getState().undo();
    await settled();
    directions.push(currentAssemblyScene().axes.axes.get("joint-1")?.direction);
    const along = currentAssembly().joints[0]?.lastAxis?.direction[0] ?? 1;
    // The turns add up to 90 + 30 = 120 degrees, a third of a circle. Multiplying by the first
    // direction makes the check hold whichever way the joint points along x.
    const [cosine, sine] = [along * Math.cos((2 * Math.PI) / 3), along * Math.sin((2 * Math.PI) / 3)];
    expect(directions).toEqual([near([0, along, 0]), near([cosine, sine, 0]), near([along, 0, 0])]);
  });

  it("takes screws and nuts along with the part on which they were put", async () => {
    await open([...disc("pin", 0, 2, 10), ...disc("wheel", 0, 9, 4)]);
    const putOn = async (name: string, on: string, part: string, height: number) => {
      // The upper face is the one whose normal points almost straight up; faces without a normal
      // are passed over.
      const top = evaluated(on)?.faces.find(({ normal }) => normal && normal[2] > 0.9)?.key ?? "";
      const plane = { kind: "face", face: faceRef(getState().evaluation, `body:${on}`, top) };
      getState().addFeature(partStep("fastener", { id: name, part, size: "M3", plane, center: [6, 0, height] }));
      await settled();
    };
    await putOn("washer", "wheel", "washer", 4);
    await putOn("nut", "washer", "nut", 4.5);
    getState().addFeature(stepOf("transform", "another", { bodyId: "body:nut", ...STAYING, dz: 3, copy: true }));
    await settled();
    // Only the washer is in a component of its own. The nut on it and the nut's copy are loose,
    // and have to be taken along as well.
    run("makeComponent", body("washer"));
    run("joint", faceOf("wheel", "cylinder"), faceOf("pin", "cylinder"));
    done();
    applyPoseValues({ "joint-1": 180 });
    run("applyPose");
    await settled();
    const middles = ["washer", "nut", "another"].map((name) => {
      const { min = [0], max = [0] } = evaluated(name) ?? {};
      return (min[0] + max[0]) / 2;
    });
    // All three sit 6 beside the pin, so half a turn of the wheel brings them to x = -6.
    expect([getState().evaluation.errors, middles]).toEqual([{}, near([-6, -6, -6], 2)]);

    // The wheel stays turned without them.
    getState().deleteFeature(["another", "nut"]);
    await settled();
    expect(getState().evaluation.errors).toEqual({});
  });

  it.each([
    ["one after the other", [["wheel"], ["screw"]]],
    ["in one step", [["wheel", "screw"]]],
  ])("turns a wheel without the copy of its screw when both were copied %s", async (_, steps) => {
    const drilled = { operation: "cut", targetBodyId: "body:wheel", distance: 4 } as const;
    await open([
      ...disc("pin", 0, 2, 10),
      ...disc("wheel", 0, 9, 4),
      sketchStep("hole", circles([6, 0, 1.7])),
      extrudeStep("drilled", "hole", drilled),
    ]);
    const top = evaluated("wheel")?.faces.find(({ normal }) => normal && normal[2] > 0.9)?.key ?? "";
    const plane = { kind: "face", face: faceRef(getState().evaluation, "body:wheel", top) };
    getState().addFeature(partStep("fastener", { id: "screw", part: "screw", size: "M3", plane, center: [6, 0, 4] }));
    for (const [index, names] of steps.entries()) {
      // oxlint-disable-next-line no-await-in-loop -- one after the other
      await settled();
      // The first name goes into bodyId and the others into bodyIds, so the same loop copies one
      // body or two in a step.
      const [bodyId, ...bodyIds] = names.map((name) => `body:${name}`);
      getState().addFeature(stepOf("transform", `copy${index}`, { bodyId, bodyIds, ...STAYING, dx: 40, copy: true }));
    }
    await settled();
    run("joint", faceOf("wheel", "cylinder"), faceOf("pin", "cylinder"));
    done();
    applyPoseValues({ "joint-1": 180 });
    run("applyPose");
    await settled();
    const { bodies } = getState().evaluation;
    // In both cases the screw is copied last, so the last body is its copy.
    const screws = [bodies.find(({ id }) => id === "body:screw"), bodies.at(-1)];
    // The head reaches 2.75 to each side. The original turns with the wheel from x = 6 to -6 and
    // so begins at -8.75; the copy, 40 further on, stays at 46 and begins at 43.25.
    expect(screws.map((screw) => screw?.min[0])).toEqual(near([-8.75, 43.25], 2));
  });

  it("applies a pose where the History is rolled back to, and the later steps to the posed parts", async () => {
    startHinge();
    done();
    const [bodyId, ...bodyIds] = ["body:box", "body:lid"];
    getState().addFeature(stepOf("transform", "over", { bodyId, bodyIds, ...STAYING, ry: 180 }));
    await settled();
    // The pose is applied while the half turn is out of action, so its step goes before that one.
    getState().setRollback("over");
    await settled();
    applyPoseValues({ "joint-1": 90 });
    run("applyPose");
    await settled();
    getState().setRollback(null);
    await settled();
    // The open lid reaches up to 53, as without the later step. Turned over about y, that becomes
    // the lowest point, at -53.
    expect(evaluated("lid")?.min[2]).toBeCloseTo(-53, 2);
  });

  it("writes the parts list and the joints, and reads those again", async () => {
    const files = new Map<string, Uint8Array<ArrayBuffer>>();
    // Map.set answers the map, which is always truthy, so the file is kept and its path answered
    // in one expression.
    host.files.exportBinary = async (bytes, name) => files.set(name, bytes) && { path: name };
    const textOf = (name: string): string => new TextDecoder().decode(files.get(name));
    getState().setProjectName("A/B");
    startHinge();
    done();
    run("exportBom");
    run("exportSidecar");
    // The commands go on after they were called, so the files are polled for. The slash in the
    // project name has become an underscore.
    await expect
      .poll(() => [...files.keys()], { timeout: 60_000 })
      .toEqual(["A_B BOM.csv", "A_B.step", "A_B.step.json"]);
    expect(textOf("A_B BOM.csv")).toContain(",1,Lid,");
    // The joints file names the hash of the STEP file beside it, which ties the two together; it
    // is worked out here independently of the program.
    const hash = createHash("sha256").update(files.get("A_B.step") ?? "");
    expect(textOf("A_B.step.json")).toContain(hash.digest("hex"));

    // Starts again with the same solids but without joints, so that the joint counted below can
    // come only from the file.
    await open(boxAndLid());
    const importFile = (fileName: string) => {
      host.files.openBinary = async () => ({ fileName, bytes: files.get(fileName) ?? new Uint8Array() });
      run("importSidecar");
      return expect.poll(() => notice, { timeout: 60_000 });
    };
    // A parts list is no joints file: the import must end in a notice, not in an unhandled error.
    await importFile("A_B BOM.csv").toMatch(/^Import failed: /u);
    await importFile("A_B.step.json").toBe("1 joint imported");
  });

  it("suggests no joint between a part and the screw in it", async () => {
    const hole = [
      sketchStep("h", circles([13, -20, 1.7])),
      extrudeStep("hole", "h", { distance: 9, operation: "cut", targetBodyId: "body:hinge" }),
    ];
    await open([...hinge({}), ...hole]);
    const top = evaluated("hinge")?.faces.find(({ normal }) => normal && normal[2] > 0.9);
    const plane = { kind: "face", face: faceRef(getState().evaluation, "body:hinge", top?.key ?? "") };
    const center = [13, -20, top?.centroid[2] ?? 0];
    getState().addFeature(partStep("fastener", { id: "screw", part: "screw", size: "M3", length: 8, plane, center }));
    await settled();
    run("suggestJoints");
    // The screw sits in its hole much like a pin, but only the hinge gets a joint, with limits
    // from 0 to 180.
    expect(currentAssembly().joints.map(({ limits }) => limits)).toEqual([{ value: [0, 180] }]);
  });

  it("suggests nothing for knuckles that only stand side by side", () => {
    run("suggestJoints");
    // Nothing to undo means that the vain search left no empty step in the history.
    expect([notice.slice(0, 16), getState().history.canUndo]).toEqual(["No joints found:", false]);
  });
});

/**
 * The gear selected first has the value 1, so the size of the second one is the ratio itself.
 */
const ratio = () => Math.abs(Object.values(currentAssembly().couplings[0]?.gears ?? {})[1] ?? 0);
const ratios = () => currentAssembly().couplings.map(({ gears }) => Object.values(gears));
/**
 * With module 1 the pitch radius is half the number of teeth: 10 and 20 teeth mesh at a distance
 * of 5 + 10 = 15, and twice 20 teeth at 20.
 */
const gear = (id: string, teeth: number, x: number) => partStep("gear", { id, teeth, module: 1, center: [x, 0, 0] });

async function replaceStep(index: number, step: FeatureRecord): Promise<void> {
  getState().commitDocumentChange(getState().features.with(index, step));
  await settled();
}

it(
  "finds the axles of two gears, and couples them in the order of selecting, by their teeth",
  { timeout: 120_000 },
  async () => {
    await open([
      sketchStep("axles", circles([0, 0, 2.4], [15, 0, 2.4]), onXY(-1)),
      extrudeStep("base", "axles", { resultBodyName: "Base" }),
      gear("small", 10, 0),
      gear("large", 20, 15),
    ]);
    run("suggestJoints");
    expect(notice).toBe("2 joints added (Undo removes them).");
    // The base is no gear, so the command is disabled with a reason.
    expect(run("coupleGears", body("large"), body("base"))).toMatch(/^Select two gears/u);
    // The large gear is selected first, so one turn of it gives 20 / 10 = 2 turns of the small
    // one. With 30 teeth this becomes 3 without coupling again, and undo brings back 2.
    run("coupleGears", body("large"), body("small"));
    expect(notice).toMatch(/^Gears coupled: 20\/10 teeth: ratio -?2\.$/u);

    getState().commitDocumentChange(getState().features.with(3, gear("large", 30, 15)));
    await settled();
    expect(ratio()).toBe(3);
    getState().undo();
    await settled();
    expect(ratio()).toBe(2);
  },
);

const axle = (id: string, x: number) => [
  sketchStep(`${id} outline`, circles([x, 0, 2.4]), onXY(-5)),
  extrudeStep(id, `${id} outline`, { distance: 30 }),
];

it("lets each axle of a car turn, though the car can't turn about both", { timeout: 120_000 }, async () => {
  await open([
    sketchStep("side", rectangle([-10, -10], 50, 20)),
    extrudeStep("car", "side", { distance: 20 }),
    sketchStep("bores", circles([0, 0, 2.5], [30, 0, 2.5])),
    extrudeStep("bored", "bores", { distance: 20, operation: "cut", targetBodyId: "body:car" }),
    ...axle("front", 0),
    ...axle("rear", 30),
  ]);
  run("suggestJoints");
  expect(notice).toBe("2 joints added (Undo removes them).");
  const [first, second] = currentAssembly().joints;
  // A part can hang on one parent only. So the car hangs on the first axle and the second axle on
  // the car, instead of the car on both.
  expect([second?.parent, second?.child]).toEqual([first?.child, expect.not.objectContaining(first?.parent ?? {})]);
  // A second search finds the same axles but adds no joint where there is one.
  run("suggestJoints");
  expect(currentAssembly().joints).toHaveLength(2);
});

it("turns a train of gears as one, and by their teeth", { timeout: 120_000 }, async () => {
  const axles = circles([0, 0, 2.4], [15, 0, 2.4], [35, 0, 2.4]);
  await open([
    sketchStep("axles", axles, onXY(-1)),
    extrudeStep("base", "axles", { resultBodyName: "Base" }),
    gear("small", 10, 0),
    gear("large", 20, 15),
    gear("last", 20, 35),
  ]);
  run("suggestJoints");
  run("coupleGears", body("small"), body("large"));
  run("coupleGears", body("last"), body("large"));
  // Each pair of gears turns in opposite senses: 10 teeth drive 20 at -0.5, and those drive
  // another 20 at 0.5. The second command extends the coupling instead of making one more.
  expect(ratios()).toEqual([near([1, -0.5, 0.5])]);
  const along = currentAssembly().joints[1]?.lastAxis?.direction[2] ?? 1;
  // Only the direction of the middle axis is reversed. Its gear turns as before, so its value must
  // change sign while the others stay.
  commitAssembly(
    updateJoint(currentAssembly(), "joint-2", { lastAxis: { origin: [15, 0, 0], direction: [0, 0, -along] } }),
  );
  expect(ratios()).toEqual([near([1, 0.5, 0.5])]);
  getState().undo();
  getState().commitDocumentChange(getState().features.with(4, gear("last", 40, 45)));
  await settled();
  // The last gear now has 40 teeth, so 0.5 × 20 / 40 = 0.25.
  expect(ratios()).toEqual([near([1, -0.5, 0.25])]);

  // What the coupling's value in a saved pose means stays.
  const train = currentAssembly();
  const [first = "", between = ""] = Object.keys(train.couplings[0]?.gears ?? {});
  commitAssembly(removeJoint(train, between));
  // The outer two keep their ratio although the gear between them is gone.
  expect(ratios()).toEqual([near([1, 0.25])]);
  commitAssembly(train);
  commitAssembly(removeJoint(train, first));
  // Without the first gear the values are not scaled back to 1, so they remain -0.5 and 0.25.
  // Changing the teeth later goes on from there: -0.5 × -20 / 20 = 0.5.
  expect(ratios()).toEqual([near([-0.5, 0.25])]);
  getState().commitDocumentChange(getState().features.with(4, gear("last", 20, 35)));
  await settled();
  expect(ratios()).toEqual([near([-0.5, 0.5])]);
});

it("couples no gears again that turn already, since each would then turn alone", { timeout: 120_000 }, async () => {
  await open([
    sketchStep("axles", circles([0, 0, 2.4], [15, 0, 2.4], [35, 0, 2.4], [55, 0, 2.4]), onXY(-1)),
    extrudeStep("base", "axles", { resultBodyName: "Base" }),
    gear("small", 10, 0),
    gear("large", 20, 15),
    gear("next", 20, 35),
    gear("last", 20, 55),
  ]);
  run("suggestJoints");
  run("coupleGears", body("small"), body("large"));
  // The order of selecting makes no difference: these two are in a coupling already.
  run("coupleGears", body("large"), body("small"));
  expect(notice).toMatch(/turn together already \(Coupling 1\)$/u);
  run("coupleGears", body("next"), body("last"));
  // Both gears are coupled, but in different couplings, so they are not joined and both couplings
  // stay as they were.
  run("coupleGears", body("large"), body("next"));
  expect(notice).toMatch(/turn in couplings of their own: delete one/u);
  expect(ratios()).toEqual([near([1, -0.5]), near([1, -1])]);
});

it("follows the teeth of a reducer whose wheel carries a pinion", { timeout: 120_000 }, async () => {
  const axles = circles([0, 0, 2.4], [15, 0, 2.4], [30, 0, 2.4]);
  // Joined to the large wheel at a height of 8, it is no body of its own and turns with that
  // wheel.
  const pinion = partStep("gear", {
    ...gear("pinion", 10, 15),
    plane: { kind: "plane", plane: "XY", offset: 8 },
    operation: "join",
    targetBodyId: "body:large",
  });
  const last = (teeth: number, x: number, offset = 8) =>
    partStep("gear", { ...gear("last", teeth, x), plane: { kind: "plane", plane: "XY", offset } });
  await open([
    sketchStep("axles", axles, onXY(-1)),
    extrudeStep("base", "axles", { resultBodyName: "Base", distance: 20 }),
    gear("small", 10, 0),
    gear("large", 20, 15),
    pinion,
    last(20, 30),
  ]);
  run("suggestJoints");
  run("coupleGears", body("small"), body("large"));
  run("coupleGears", body("large"), body("last"));
  // The last gear meshes with the pinion's 10 teeth and not with the wheel's 20: 0.5 × 10 / 20 =
  // 0.25.
  expect(ratios()).toEqual([near([1, -0.5, 0.25])]);
  // At a height of 40 the gear touches nothing, so there are no teeth to follow and the last ratio
  // is kept. Meshing again, with 40 teeth at a distance of 5 + 20 = 25, it gets 0.5 × 10 / 40 =
  // 0.125.
  await replaceStep(5, last(20, 30, 40));
  expect(ratios()).toEqual([near([1, -0.5, 0.25])]);
  await replaceStep(5, last(40, 40));
  expect(ratios()).toEqual([near([1, -0.5, 0.125])]);

  const [small = "", large = "", slow = ""] = currentAssembly().joints.map(({ id }) => id);
  // The value 0.2 fits no teeth, so it can only be meant by hand, and a later change of the gear
  // must not overwrite it.
  const byHand = { [small]: 1, [large]: -0.5, [slow]: 0.2 };
  commitAssembly(updateCoupling(currentAssembly(), "coupling-1", { gears: byHand }));
  await replaceStep(5, last(20, 30));
  expect(currentAssembly().couplings[0]?.gears).toEqual(byHand);
});

const firstJoint = () => currentAssembly().joints[0];
const fastener = (id: string, fields: object) =>
  partStep("fastener", { id, size: "M6", thread: "modelled", ...fields });

it("makes one screw joint of a nut that is screwed on", { timeout: 240_000 }, async () => {
  await open([fastener("bolt", { part: "screw", length: 8 }), fastener("nut", { center: [0, 0, 0] })]);
  // Screwing on needs the threaded faces, so for each part the face of its best thread crest is
  // looked up.
  const [face, target] = ["nut", "bolt"].map((name) => {
    const part = evaluated(name);
    return faceRef(getState().evaluation, `body:${name}`, (part && bestThreadCrest(part))?.face.key ?? "");
  });
  getState().addFeature(stepOf("screwOn", "on", { name: "Screw On 1", face, target, advance: 4 }));
  await settled();
  run("screwJoint", body("nut"));
  expect(notice).toBe('Screw 1: From "Screw On 1": lead 1 mm, right-hand, zero where it is screwed on');
  // The same Screw On, selected as a step this time, is refused a second joint.
  expect(run("screwJoint", { kind: "feature", featureId: "on" })).toBe("This Screw On already has a screw joint.");

  // Imported joints may form such a cycle, which only the user can mend.
  const { components, joints, ...others } = currentAssembly();
  const [screw] = joints;
  if (!screw) throw new Error("No joint");
  const back: AssemblyJoint = { id: "back", name: "Back", kind: "slider", parent: screw.child, child: screw.parent };
  // The coupling fits the lead of 1: two turns, 720 degrees, move the slider by 2.
  const couplings = [{ id: "vice", name: "Vice", gears: { [screw.id]: -720, back: 2 }, limits: [0, 9] as const }];
  getState().commitAssemblyDocument({ assembly: { ...others, components, joints: [screw, back], couplings } });

  // Kept for comparison, before the thread is made larger.
  const fine = firstJoint();
  const [, , screwOn] = getState().features;
  const larger = [
    fastener("bolt", { part: "screw", length: 8, size: "M8" }),
    fastener("nut", { center: [0, 0, 0], size: "M8" }),
  ];
  getState().commitDocumentChange([...larger, ...(screwOn ? [screwOn] : [])]);
  await settled();
  expect(getState().evaluation.errors).toEqual({});
  // The lower limit stays at the same travel of 4: with a lead of 1.25 that is 4 / 1.25 = 3.2
  // turns, or 1152 degrees.
  expect(firstJoint()).toMatchObject({ lead: 1.25, limits: { value: [-1152, expect.any(Number)] } });
  // The slider still moves by 2, which now takes 2 / 1.25 = 1.6 turns, or 576 degrees. The
  // slider's own value is a length and stays.
  expect(currentAssembly().couplings).toMatchObject([{ gears: { [screw.id]: -576, back: 2 } }]);
  getState().undo();
  await settled();
  expect(firstJoint()).toEqual(fine);

  getState().addFeature(mirrored("mirror", "XZ", "bolt", "nut"));
  await settled();
  // A mirrored right-hand thread is a left-hand one. The limits stay as they were, since the hand
  // alone accounts for the reversed turn.
  expect(firstJoint()).toMatchObject({ hand: "left", limits: fine?.limits });
});
