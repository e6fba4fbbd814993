/*
 * Checks what becomes of the document when the user stops the kernel: a change that was being
 * computed is taken back to the last evaluated state, while a document without such a state stays.
 * Each test starts from steps "ab" with their bodies built and "c" waiting to be redone. Step ids
 * are single letters, so the joined ids show the document at a glance.
 */
import { beforeEach, expect, it, test } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { everybodyReacted, ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";

import type { DocumentState } from "../document-state.ts";
import { createDocumentStore, type DocumentStore } from "../document-store.ts";

const step = (id: string): FeatureRecord => ({ id, name: id, kind: "testStep", suppressed: false });

let kernel: ScriptedKernel;
let store: DocumentStore;
const state = (): DocumentState => store.getState();
const ids = (): string =>
  state()
    .features.map(({ id }) => id)
    .join("");
const add = (id: string): void => state().addFeature(step(id));

/** "abc" was undone to "ab", and only that was computed. */
beforeEach(async () => {
  kernel = new ScriptedKernel();
  store = createDocumentStore();
  state().loadDocument([step("a")]);
  for (const id of ["b", "c"]) add(id);
  state().undo();
  // Attached only after the undo, so the kernel never sees "abc" and a later redo really has to be
  // computed.
  state().attachKernel(kernel);
  await kernel.finishAll();
});

/** The kernel is still busy with the first when the second comes. */
async function addTwo(): Promise<void> {
  add("d");
  // Lets the request for "abd" reach the kernel; without the pause both additions would be served
  // by one request.
  await everybodyReacted();
  add("e");
}

const undoBrings = "Computation cancelled. Undo brings the change back.";
const redoBrings = "Computation cancelled. Redo brings the change back.";

// The last two columns are the steps after one undo and after two further redos. A cancelled
// commit leaves "ab", so undo gives "a", and the redos pass "ab" to reach "abd".
test.each<[change: string, change: () => unknown, notice: string, undo: string, redo: string]>([
  ["a commit", () => add("d"), redoBrings, "a", "abd"],
  ["two commits", addTwo, redoBrings, "a", "abd"],
  ["an undo", () => state().undo(), undoBrings, "a", "abc"],
  ["a redo", () => state().redo(), redoBrings, "a", "abc"],
  ["the rollback bar", () => state().setRollback("b"), "Computation cancelled; rollback bar moved back.", "a", "abc"],
])("takes %s back when its computation is cancelled, and loses no step", async (_, change, notice, undo, redo) => {
  await change();
  await everybodyReacted();
  // Emptied so that the check below proves that going back to "ab" uses its remembered result and
  // asks the kernel nothing.
  kernel.requests.length = 0;
  state().cancelKernelWork();
  kernel.becomeReady();
  await kernel.finishAll();
  expect(kernel.requests).toEqual([]);
  expect([ids(), state().rollbackBefore, state().evaluationPending]).toEqual(["ab", null, false]);
  expect(state().evaluation.bodies.map(({ id }) => id)).toEqual(["body:a", "body:b"]);
  expect([state().kernelNotice, state().history]).toEqual([notice, { canUndo: true, canRedo: true }]);
  state().undo();
  // It spoke of what undo and redo did before.
  expect(state().kernelNotice).toBe(notice.includes("bar") ? notice : null);
  expect(ids()).toBe(undo);
  state().redo();
  state().redo();
  expect(ids()).toBe(redo);
});

it("leaves a project that was just opened in place", async () => {
  state().loadDocument([step("x")]);
  await everybodyReacted();
  state().cancelKernelWork();
  // With no evaluated document to return to, the plain notice is set and the steps stay.
  expect([ids(), state().history.canUndo, state().kernelNotice]).toEqual(["x", false, "Computation cancelled."]);
  await state().whenSettled();
  kernel.becomeReady();
  // A cancelled document stays without an evaluation until it changes; this step is the change
  // that has both bodies built.
  add("y");
  await kernel.finishAll();
  expect(state().evaluation.bodies).toHaveLength(2);
});

it("keeps the bodies when a new kernel is kept from building them once more", async () => {
  // Occupies the document channel while the store has no job and nothing pending, so cancelling
  // stops the kernel's work but leaves the document alone.
  kernel.evaluateInBackground({ channel: "document", revision: -1, features: state().features });
  await everybodyReacted();
  const { evaluation } = state();
  state().cancelKernelWork();
  expect(state()).toMatchObject({ evaluation, evaluationError: null, kernelNotice: null });
});

it("takes back a step whose preview the kernel is still at", async () => {
  registerBoxTool();
  state().beginFeatureTool(boxDraft({ size: 1 }));
  await everybodyReacted();
  state().commit();
  await everybodyReacted();
  // The step is already in the document, but the kernel is still busy with the preview. Cancelling
  // has to recognise that preview as work the document waits for.
  expect([ids(), state().evaluationPending]).toEqual(["abfeature-testBox-1", true]);
  state().cancelKernelWork();
  kernel.becomeReady();
  await kernel.finishAll();
  expect([ids(), state().evaluationPending, state().kernelNotice]).toEqual(["ab", false, redoBrings]);
});
