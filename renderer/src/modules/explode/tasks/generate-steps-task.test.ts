/*
 * Runs the generation of steps against a scripted kernel and checks how many steps the first view
 * ends up with and which notices appear. Two extruded bodies form the model. The cases differ in
 * what happens to it: nothing, a suppression while clearances are being measured, or a rebuild
 * that fails before the task starts.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { assemblyOf } from "#test/support/values/assemblies.ts";

import { currentExplodeViews } from "../edits/commit-views.ts";
import { explodeModule } from "../explode-module.ts";
import { explodeUiStore } from "../explode-ui-store.ts";

import { runGenerateStepsTask } from "./generate-steps-task.ts";
import { setExplodeKernel } from "./task-model.ts";

// The columns are the title, the event, the number of steps and the notices. A count of 0 also
// says that the view exists: without one the length would be undefined.
it.each([
  ["writes the steps of a model that stays", "nothing", 1, []],
  ["writes none when a part is suppressed meanwhile", "suppress", 0, ["The model changed meanwhile: start again"]],
  ["writes none for bodies that lack the latest edit", "fail", 0, ["The model is not up to date. Out of memory."]],
])("%s", async (_, event, count, expected) => {
  const notices: string[] = [];
  setNotifier((text) => void notices.push(text));
  registerDocumentModel();
  installModules([explodeModule]);
  const kernel = new ScriptedKernel();
  const state = documentStore.getState;
  state().attachKernel(kernel);
  setExplodeKernel(kernel);
  const assemblyDocument = { ...EMPTY_ASSEMBLY_DOCUMENT, assembly: assemblyOf([]) };
  state().loadDocument(
    ["a", "b"].map((id) => extrudeStep(id, "sketch", { distance: 1 })),
    { assemblyDocument },
  );
  // Answers the rebuild that loading has asked for.
  await kernel.finishAll();
  const folders = ["a", "b"].map((id) => ({ id, name: id, collapsed: false }));
  itemsStore.getState().setItemsMeta({ names: {}, folders, parent: { "body:body:a": "a", "body:body:b": "b" } });
  // Reports each pair as clear, so no part blocks another. In the `suppress` case the first
  // question changes the model while the task waits for its answer. The check of the flag keeps
  // later questions from suppressing the part again.
  kernel.measureClearance = async (_features, { pairs }) => {
    if (event === "suppress" && !state().features[1]?.suppressed) state().setSuppressed("b", true);
    const clear = { distance: 1, pointA: [0, 0, 0], pointB: [0, 0, 1], relation: "clear", overlapVolume: 0 } as const;
    return { pairs: pairs.map((pair) => ({ ...pair, ...clear, ms: 1 })), skipped: [], ms: 1 };
  };
  if (event === "fail") {
    // The suppression calls for another rebuild, and that one is answered with the error.
    state().setSuppressed("a", true);
    await kernel.finish(new Error("Out of memory."));
  }
  runGenerateStepsTask();
  // The task runs on in the background, so its end is seen by the store holding no task any more.
  await expect.poll(() => explodeUiStore.getState().task).toBeNull();
  expect([currentExplodeViews()[0]?.steps.length, notices]).toEqual([count, expected]);
});
