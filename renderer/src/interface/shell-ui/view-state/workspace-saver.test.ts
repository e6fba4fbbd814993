/*
 * Runs the workspace saver against the real stores and a scripted kernel, which evaluates when a
 * test calls finishAll. The stores and the kernel are shared by all tests, so each test starts
 * from the same three steps and the clean-up afterwards resets what the saver and the tests
 * changed. Most tests go through reopen, which loads the steps first and the workspace second, as
 * the saver acts on the document that is already there.
 */
import { afterEach, beforeAll, beforeEach, expect, it, test, vi } from "vitest";

import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { setCameraPoseSource } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { everybodyReacted, ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { uiStore } from "../ui-store.ts";

import { workspaceSaver } from "./workspace-saver.ts";
import { parseWorkspaceState } from "./workspace-state.ts";

const pose: CameraPose = { target: [1, 2, 3], distance: 50, yaw: 1, pitch: 0.5 };
const features = ["a", "b", "c"].map((id) => ({ id, name: id, kind: "testStep", suppressed: false }));

let kernel: ScriptedKernel;
/**
 * Fetched at each call, so that an expectation sees the state after the latest change.
 */
const model = () => documentStore.getState();

/** Opens a project that was left like this, with steps that no evaluation is remembered for. */
function reopen(workspace: unknown): void {
  model().loadDocument([...features]);
  const project: ProjectDocument = {
    format: "vovarovad-korvath",
    schemaVersion: 3,
    appVersion: "1",
    units: "mm",
    projectName: "Box",
    features,
    parameters: [],
    createdAt: "",
    modifiedAt: "",
    viewState: { workspace },
  };
  workspaceSaver.load(project);
}

beforeAll(() => {
  kernel = new ScriptedKernel();
  model().attachKernel(kernel);
});
beforeEach(() => model().loadDocument(features));
// Loading null also drops the pose that the saver remembers and ends a wait for isolated bodies;
// both live in module variables and would reach into the next test.
afterEach(() => {
  preferencesStore.getState().setPreference("reopenAsLeft", true);
  setCameraPoseSource(null);
  workspaceSaver.load(null);
  model().loadDocument([]);
});

it("leaves a project as it comes back, also when it is saved before it is evaluated", async () => {
  await kernel.finishAll();
  // Without a camera source, isolation, rollback or select-through there is nothing to keep, so
  // not even an empty viewState is written.
  expect(workspaceSaver.save()).toEqual({});
  setCameraPoseSource(() => pose);
  uiStore.getState().setSelectThrough(true);
  model().setRollback("c");
  await kernel.finishAll();
  model().setIsolatedBodyIds(["body:b"]);
  const workspace = { pose, isolated: ["body:b"], selectThrough: true, rollbackBefore: "c" };
  const saved = workspaceSaver.save();
  expect(saved).toEqual({ viewState: { workspace } });

  // Clears the stores, but the camera source set above stays, so the later saves still find the
  // same pose.
  workspaceSaver.load(null);
  expect([model().isolatedBodyIds, model().rollbackBefore, uiStore.getState().selectThrough]).toEqual([
    null,
    null,
    false,
  ]);
  reopen(workspace);
  // Nothing is isolated before the evaluation, yet the save is complete, because isolatedBodies
  // falls back to the ids that are still awaited.
  expect([model().isolatedBodyIds, workspaceSaver.save()]).toEqual([null, saved]);
  await kernel.finishAll();
  // The saver sends the camera from a timeout, so the command may come after the evaluation has
  // finished.
  await vi.waitFor(() => expect(uiStore.getState().cameraCommand?.command).toEqual({ kind: "pose", pose }));
  expect([model().isolatedBodyIds, workspaceSaver.save()]).toEqual([["body:b"], saved]);
});

it("opens a project anew when the user wants it so", async () => {
  preferencesStore.getState().setPreference("reopenAsLeft", false);
  model().setSectionEnabled(true);
  // Closing a project leaves the section as it is; with the preference off, only loading an actual
  // project switches it off.
  workspaceSaver.load(null);
  expect(model().viewState.sectionEnabled).toBe(true);
  reopen({ isolated: ["body:b"], selectThrough: true, rollbackBefore: "b" });
  await kernel.finishAll();
  expect(model()).toMatchObject({ isolatedBodyIds: null, rollbackBefore: null, viewState: { sectionEnabled: false } });
});

it("gives up on isolated bodies that never come, or when the user isolates others", async () => {
  // Only the clock is faked, so timers and promises still run. It has to happen before reopen,
  // which sets the deadline 60 s ahead by this clock; the jump of 61 s then lies behind it, and
  // the next change of the store ends the wait before the new step's body could be isolated.
  vi.useFakeTimers({ toFake: ["Date"] });
  reopen({ isolated: ["body:d"] });
  await kernel.finishAll();
  vi.setSystemTime(Date.now() + 61_000);
  model().addFeature({ ...features[0], id: "d", name: "d", kind: "testStep", suppressed: false });
  await kernel.finishAll();
  vi.useRealTimers();
  expect(model().isolatedBodyIds).toBeNull();

  reopen({ isolated: ["body:b"] });
  // A change of the isolation from elsewhere ends the wait, so the evaluation that follows must
  // not bring back "body:b".
  model().setIsolatedBodyIds(["body:a"]);
  await kernel.finishAll();
  await everybodyReacted();
  expect(model().isolatedBodyIds).toEqual(["body:a"]);
});

// Each field is judged alone, but a list of ids stands or falls as a whole: 10,001 ids are one too
// many, and a single number among them spoils the list. A negative distance drops the pose and
// leaves the rollback.
test.each([
  [[], {}],
  [{ isolated: [], selectThrough: "yes", rollbackBefore: "" }, {}],
  [{ isolated: Array(10_001).fill("a"), selectThrough: false }, { selectThrough: false }],
  [{ isolated: ["a", 1], pose: { ...pose, distance: -1 }, rollbackBefore: "x" }, { rollbackBefore: "x" }],
])("reads what is good of the workspace %#", (saved, read) => {
  expect(parseWorkspaceState(saved)).toEqual(read);
});
