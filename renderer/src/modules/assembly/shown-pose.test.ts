/*
 * Checks that the live pose reaches the 3D view as matrices of bodies, and that edits of joints,
 * folders and the document take effect there. Every test starts from two extruded bodies, each in
 * a folder of its own, whose sliders stand at 0.1 and 7. The stores outlive a test, so the hook
 * before it loads, groups and poses the model anew.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { removeJoint } from "#foundation/model/assembly/edits/joints.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { applyPoseValues, getPose } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";

import { assemblyModule } from "./assembly-module.ts";
import { shownPose } from "./shown-pose.ts";

const kernel = new ScriptedKernel();
const state = () => documentStore.getState();

beforeAll(() => {
  registerDocumentModel();
  installModules([assemblyModule]);
  state().attachKernel(kernel);
});
beforeEach(async () => {
  state().loadDocument(["a", "b"].map((id) => extrudeStep(id, "sketch", { distance: 1 })));
  // The evaluation has to end first, so that the bodies are there when the folders, joints and
  // pose are put on them.
  await kernel.finishAll();
  const folders = ["a", "b"].map((id) => ({ id, name: id, collapsed: false }));
  itemsStore.getState().setItemsMeta({ names: {}, folders, parent: { "body:body:a": "a", "body:body:b": "b" } });
  commitAssembly(assemblyOf(["a", "b"].map((id) => jointOf(id, "base", id, { kind: "slider" }))));
  applyPoseValues({ a: 0.1, b: 7 });
});

it("keeps the matrix of a body that stays while another moves, and follows a body out of its folder", () => {
  const before = shownPose.transforms();
  applyPoseValues({ a: 0.1, b: 8 });
  // `toBe` compares identity: an equal copy of the matrix would fail here.
  expect(shownPose.transforms()?.get("body:a")).toBe(before?.get("body:a"));
  expect(shownPose.transforms()?.get("body:b")?.[14]).toBe(8);
  // Without its folder the body belongs to no component and gets no matrix, though joint b still
  // has a value.
  itemsStore.getState().moveToFolder(["body:body:b"], null);
  expect([...(shownPose.transforms()?.keys() ?? [])]).toEqual(["body:a"]);
});

it("drops the value of a deleted joint, and is at rest in another document", () => {
  commitAssembly(removeJoint(currentAssembly(), "a"));
  expect(getPose().values).toEqual({ b: 7 });
  // At rest the answer is null, not an empty map.
  state().loadDocument([]);
  expect([getPose().source, shownPose.transforms()]).toEqual([null, null]);
});

it("commits nothing that could not be saved", () => {
  // One character more than the 200 that a name may have.
  const unsavable = assemblyOf([jointOf("a", "base", "a", { name: "x".repeat(201) })]);
  expect(() => commitAssembly(unsavable)).toThrow(
    "assembly.joints[0].name: expected a string of at most 200 characters",
  );
});
