import { beforeAll, beforeEach, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/document-model.ts";
import { EMPTY_SKETCH } from "#foundation/sketch/sketch.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setNotifier } from "#store/notices.ts";
import { ScriptedKernel } from "#test/scripted-kernel.ts";

import { mergeHistoryDialogStore } from "./merge-dialog.ts";
import { historyMergeHandler } from "./merge-method.ts";
import { mergeSlice } from "./merge-slice.ts";

const plane = { kind: "plane", plane: "XY", offset: 0 };
const sketch = { id: "s", name: "s", kind: "sketch", suppressed: false, plane, ...EMPTY_SKETCH };
const parameters = [{ id: "w", name: "wall", unit: "mm", value: 2 }] as const;

const state = documentStore.getState;
const dialog = mergeHistoryDialogStore.getState;
let kernel: ScriptedKernel;

beforeAll(() => {
  registerDocumentModel();
  documentStore.installStoreSlice("test-merge", mergeSlice);
});
beforeEach(async () => {
  kernel = new ScriptedKernel();
  state().attachKernel(kernel);
  state().loadDocument([sketch], { parameters });
  await kernel.finishAll();
});

const context = { ensureNoTx: vi.fn(), ensureWritable: vi.fn(), revision: () => 7, state };

it("merges for agents, who keep everything unless they say otherwise", async () => {
  const merging = historyMergeHandler(context, { keepSketches: false, expectedRevision: 7 });
  await kernel.finishAll();
  expect(await merging).toEqual({
    mergedFeatureId: null,
    bodyMap: {},
    keptSketchIds: [],
    removedSteps: 1,
    keptVariables: 1,
    revision: 7,
  });
  expect(context.ensureNoTx).toHaveBeenCalledWith("history.merge");
  await expect(historyMergeHandler(context, {})).rejects.toMatchObject({
    code: "invalidParams",
    message: "The History is empty: there is nothing to merge.",
  });
  await expect(historyMergeHandler(context, { expectedRevision: 6 })).rejects.toMatchObject({ code: "conflict" });
});

it("asks the user what to keep, and tells how it went", async () => {
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  dialog().setOpen(true);
  dialog().setKeepVariables(false);
  const merging = dialog().merge();
  expect(dialog()).toMatchObject({ open: true, merging: true });
  await kernel.finishAll();
  await merging;
  expect(state().parameters).toEqual([]);
  expect(dialog()).toMatchObject({ open: false, merging: false });

  state().loadDocument([]);
  dialog().setOpen(true);
  await Promise.all([dialog().merge(), kernel.finishAll()]);
  const error = "The History is empty: there is nothing to merge.";
  expect(dialog()).toMatchObject({ open: true, error, keepSketches: true, keepVariables: false });
  dialog().setOpen(false);
  dialog().setOpen(true);
  expect(dialog().error).toBeNull();

  // Nobody would see the reason in a dialog that was closed meanwhile.
  const late = dialog().merge();
  dialog().setOpen(false);
  await Promise.all([late, kernel.finishAll()]);
  setNotifier(null);
  expect(notices).toEqual(["History merged: 1 steps became one. Undo brings them back.", error]);
});
