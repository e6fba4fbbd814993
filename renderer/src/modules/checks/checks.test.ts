/*
 * Tests checks from the API and the store down to the background run, with a scripted kernel whose
 * rebuilds end when a test says so. The tests share one store and one kernel, so each begins by
 * loading a document with a single body and coming to rest. A second kind, `slow`, counts bodies
 * too unless a test makes it hang, fail or give a fixed answer. Results are mostly read as an
 * agent would see them, where undefined means that none is current.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { plainProject } from "#interface/agent-api/session/plain-project.ts";
import type { CheckKind } from "#store/checks/check-kinds.ts";
import { checkRange } from "#store/checks/check-ranges.ts";
import { documentCheckRunner } from "#store/checks/document-check-runner.ts";
import { addCheck, changeCheck } from "#store/checks/edit-checks.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient } from "#test/support/program/api-client.ts";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";
import { registerViewportOverlay, viewportOverlayBatches } from "#view/extensions/viewport-overlays.ts";
import type { DrawBatch } from "#view/render/frame.ts";
import { documentSceneReader } from "#view/scene/document-scene.ts";

import { bodyCountCheck } from "./body-count.ts";
import { checksModule } from "./checks-module.ts";
import { checksSlice } from "./checks-slice.ts";
import { markersOverlay } from "./markers-overlay.ts";
import { checkResultsStore, checksStale, editCheck } from "./results-store.ts";
import { cancelDocumentChecks, runChecksNow } from "./run-in-background.ts";

const kernel = new ScriptedKernel();
const client = new ApiClient({ store: documentStore, kernel });
const state = () => documentStore.getState();
const step = (id: string) => extrudeStep(id, "sketch", { distance: 4 });
const evaluateSlow = vi.fn<CheckKind["evaluate"]>();
/**
 * Takes its range and schema from the body count but costs "kernel", and its evaluation can be
 * scripted.
 */
const slowCheck: CheckKind = { ...bodyCountCheck, kind: "slow", cost: "kernel", evaluate: evaluateSlow };

/** What an agent is told of each check. */
const listed = async () =>
  Object(await client.ask("checks.list")).checks.map(
    ({ lastResult }: { lastResult?: { status: string } }) => lastResult?.status,
  );

/**
 * The rebuild has to end first; the 300 ms on the faked clock then give the delayed background run
 * time to start and finish.
 */
async function comeToRest(): Promise<void> {
  await kernel.finishAll();
  await vi.advanceTimersByTimeAsync(300);
}

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule, checksModule, { id: "test", checkKinds: [slowCheck] }]);
  state().attachKernel(kernel);
  checksModule.install?.({ kernel, workers: false });
});
beforeEach(async () => {
  // Only timeouts are faked. The clock also moves on with real time, so awaited calls that wait
  // for a timeout don't hang.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true, advanceTimeDelta: 1 });
  // The reset also drops one-time answers that an earlier test left unused.
  evaluateSlow.mockReset().mockImplementation(bodyCountCheck.evaluate);
  state().loadDocument([step("a")]);
  await comeToRest();
});
afterEach(() => void vi.useRealTimers());

it("follows the model: out of date after an edit, failing after the run, passing again after undo", async () => {
  const added = await client.call("checks.add", { kind: "bodyCount", params: { max: 1 } });
  expect(added).toMatchObject({ check: { displayName: "Body count ≤ 1" }, result: { status: "pass", value: 1 } });
  await comeToRest();
  expect(await listed()).toEqual(["pass"]);
  // Moving the body into a folder doesn't alter the count, yet the result is out of date until the
  // next run.
  itemsStore.setState({ parent: { "body:body:a": "folder" } });
  expect(await listed()).toEqual([undefined]);
  await comeToRest();
  expect(await listed()).toEqual(["pass"]);
  // The second body makes 2 against a maximum of 1; undo brings the count back to 1.
  state().addFeature(step("b"));
  expect(await listed()).toEqual([undefined]);
  await comeToRest();
  expect(await listed()).toEqual(["fail"]);
  state().undo();
  await comeToRest();
  expect(await listed()).toEqual(["pass"]);
});

it("calls no result current after its range was tightened, or after a rebuild that came to nothing", async () => {
  const check = addCheck("bodyCount", { min: 1 });
  await comeToRest();
  changeCheck(check, { params: { min: 2 } });
  // The model is the same, but the check's own range changed, and that is enough before any run.
  expect(checksStale()).toBe(true);
  state().undo();
  await comeToRest();
  state().addFeature(step("b"));
  // The rebuild fails, so even after coming to rest there is no result to call current.
  await kernel.finish(new Error("out of memory"));
  await comeToRest();
  expect(await listed()).toEqual([undefined]);
});

it("doesn't take the results of a stopped run for those of the model that undo brings back", async () => {
  addCheck("bodyCount", { min: 2 });
  addCheck("slow", { min: 1 });
  await comeToRest();
  // This promise doesn't settle, so the run gets stuck on the second check with one of two done.
  evaluateSlow.mockReturnValueOnce(new Promise(() => {}));
  state().addFeature(step("b"));
  await comeToRest();
  expect(checkResultsStore.getState()).toMatchObject({ running: true, progress: { done: 1, total: 2 } });
  cancelDocumentChecks();
  state().undo();
  await kernel.finishAll();
  // With two bodies the first check had passed its minimum of 2. Undo leaves one body, so that
  // pass must not show up again, even before the next run.
  expect((await listed())[0]).not.toBe("pass");
  await comeToRest();
  // One body fails the minimum of 2 and meets the minimum of 1.
  expect(await listed()).toEqual(["fail", "pass"]);
});

it("takes an unchanged result over, but tries an error again when asked to run now", async () => {
  evaluateSlow.mockRejectedValueOnce(new Error("too slow"));
  addCheck("slow", { min: 1 });
  await comeToRest();
  addCheck("bodyCount", { min: 1 });
  await comeToRest();
  expect(await listed()).toEqual(["error", "pass"]);
  await runChecksNow();
  await runChecksNow();
  // The first call ended in the error, and the background run after the second check was added
  // didn't repeat it. The first run on request made the second call, which passed; the last run
  // took that result over.
  expect([await listed(), evaluateSlow.mock.calls.length]).toEqual([["pass", "pass"], 2]);
});

it("holds another model against the enabled checks", async () => {
  // This answer ignores the check's own parameters: 2.5 against a maximum of 1 fails.
  evaluateSlow.mockReturnValue(checkRange(2.5, { max: 1 }, "mm"));
  const { id } = addCheck("slow", { min: 1 }, { name: "Gap" });
  // Would fail with one body against 9, but being disabled it is missing from the expected
  // results.
  addCheck("bodyCount", { min: 9 }, { enabled: false });
  expect(await documentCheckRunner()?.run({ ...state(), kernel, signal: { aborted: false } })).toEqual([
    { checkId: id, name: "Gap", status: "fail", message: "2.5 mm — needs ≤ 1 mm", measured: 2.5, unit: "mm" },
  ]);
});

it.each([
  ["checks.add", { kind: "bodyCount", params: {} }, "invalidParams", "params: give min, max or both"],
  ["checks.add", { kind: "x", params: {} }, "invalidParams", 'Unknown check kind "x" (known: bodyCount, slow)'],
  ["checks.update", { checkId: "x" }, "notFound", 'No check "x"'],
  ["checks.run", { ids: ["x"] }, "notFound", 'No check "x"'],
])("refuses %s with %j", async (method, params, code, message) => {
  expect(await client.call(method, params)).toMatchObject({ code, message });
  // A refused call must leave no check behind.
  expect(state().checks).toEqual([]);
});

/**
 * The x of the last point, as coordinates lie in threes; null if there is no batch or it has no
 * positions.
 */
const xOf = ([batch]: readonly DrawBatch[]) =>
  batch && "positions" in batch ? Math.round(batch.positions.at(-3) ?? NaN) : null;

it("marks the place where the user's view, or a picture for an agent, has the body", async () => {
  // A matrix stored column by column, whose last column moves the body by 30 along x.
  const pose = new Map([["body:a", Float32Array.of(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 30, 0, 0, 1)]]);
  registerSceneTransformSource({ id: "test", order: 1, transforms: () => pose });
  registerViewportOverlay(markersOverlay);
  const locations = [{ bodyIds: ["body:a"], point: [1, 2, 3] }] as const;
  evaluateSlow.mockResolvedValue({ status: "fail", message: "", locations });
  checkResultsStore.setState({ focusedId: addCheck("slow", { min: 1 }).id });
  checksSlice.of(state()).setChecksPanelOpen(true);
  await comeToRest();
  const inView = () =>
    xOf(documentSceneReader()(state(), { hoveredHandle: null, hidesGizmo: false }).extraOverlaysLast);
  // The point's own x of 1 plus the shift of 30.
  expect(inView()).toBe(31);
  const { bodies } = state().evaluation;
  // Without transforms, the picture for an agent has the body where the model puts it, so x stays
  // 1.
  const atRest = { bodies, transforms: null, hiddenBodyIds: [], isolatedBodyIds: null };
  expect(xOf(viewportOverlayBatches(atRest, { forAgent: true }).last)).toBe(1);
  // While measuring, the marker goes back to the unshifted place. The mode is switched off again
  // below because later tests use the same store.
  state().setMeasureEnabled(true);
  expect(inView()).toBe(1);
  state().setMeasureEnabled(false);
});

it("finds a check by its label, to run, change and remove it", async () => {
  await client.call("checks.add", { kind: "bodyCount", params: { min: 2 }, name: "Two" });
  expect(await client.call("checks.run", { ids: ["Two"] })).toMatchObject({ passed: false, summary: { failed: 1 } });
  await client.call("checks.update", { checkId: "Two", enabled: false });
  // Its minimum of 2 is still not met, but once disabled the check counts as neither failed nor an
  // error.
  expect(await client.call("checks.run")).toMatchObject({ passed: true, summary: { total: 1, disabled: 1 } });
  await client.call("checks.remove", { checkId: "Two" });
  expect(state().checks).toEqual([]);
});

it("leaves no check open for the next project, whose checks may have the same ids", () => {
  editCheck(addCheck("bodyCount", { max: 1 }).id);
  // Loads the very same checks, so the id being edited exists in the new document too; the editor
  // must close all the same.
  state().loadDocument([], { checks: state().checks });
  expect(checkResultsStore.getState().editingId).toBeNull();
});

it("keeps checks in the project file, also of kinds that it doesn't know", async () => {
  const project = plainProject(documentStore);
  state().loadDocument([]);
  const empty = JSON.parse(await project.text());
  expect(empty).not.toHaveProperty("checks");
  // The kind isn't registered and the id is a name that misbehaves as a key of a plain object;
  // both must come through opening and saving unchanged.
  const checks = [{ id: "__proto__", kind: "future", name: "Later", params: { x: 1 }, enabled: false }];
  await project.open(JSON.stringify({ ...empty, checks }));
  expect(JSON.parse(await project.text()).checks).toEqual(checks);
  // Listing the check twice repeats its id, which validation refuses.
  expect(() => parseProjectFile(JSON.stringify({ ...empty, checks: [...checks, ...checks] }))).toThrow(
    'Invalid project file at checks: duplicate check id "__proto__"',
  );
  project.newProject("Other");
  expect(state().checks).toEqual([]);
});
