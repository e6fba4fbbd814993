/*
 * Runs the API handler against a real document store and a scripted kernel, with a stubbed session
 * context whose revision stays at 7.
 */
import { beforeAll, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { createDocumentStore } from "#store/document/document-store.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { historyMergeHandler } from "./merge-method.ts";
import { mergeSlice } from "./merge-slice.ts";

const sketch = { id: "s", name: "s", kind: "sketch", suppressed: false };
const parameters = [{ id: "w", name: "wall", unit: "mm", value: 2 }] as const;

beforeAll(registerDocumentModel);

it("merges for agents, who keep everything unless they say otherwise", async () => {
  const kernel = new ScriptedKernel();
  const store = createDocumentStore();
  const state = store.getState;
  store.installStoreSlice("test-merge", mergeSlice);
  state().attachKernel(kernel);
  state().loadDocument([sketch], { parameters });
  const context = { ensureNoTx: vi.fn(), ensureWritable: vi.fn(), revision: () => 7, state };

  const merging = historyMergeHandler(context, { keepSketches: false, expectedRevision: 7 });
  // The merge waits for the kernel, so its work has to be finished before the answer is awaited.
  await kernel.finishAll();
  // The only step is a sketch that is not kept, so there is no body step; keepVariables was left
  // out and counts as true.
  expect(await merging).toEqual({
    mergedFeatureId: null,
    bodyMap: {},
    keptSketchIds: [],
    removedSteps: 1,
    keptVariables: 1,
    revision: 7,
  });
  expect(context.ensureNoTx).toHaveBeenCalledWith("history.merge");
  // The first merge has emptied the History.
  await expect(historyMergeHandler(context, {})).rejects.toMatchObject({
    code: "invalidParams",
    message: "The History is empty: there is nothing to merge.",
  });
  // 6 is not 7, and this is tested before the merge can refuse the empty History.
  await expect(historyMergeHandler(context, { expectedRevision: 6 })).rejects.toMatchObject({ code: "conflict" });
});
