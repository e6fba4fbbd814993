/*
 * Runs the merge dialog against the real document store and a scripted kernel whose answers the
 * test releases. This lets the tests look at the dialog while a merge is under way, close it or
 * load another project, and then check where the outcome is told. Both stores are shared by the
 * tests, so choices made in the dialog carry over.
 */
import { beforeAll, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setNotifier } from "#store/notices.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { MERGE_HISTORY_COMMAND } from "./merge-command.ts";
import { mergeHistoryDialogStore } from "./merge-dialog.ts";
import { mergeSlice } from "./merge-slice.ts";

/**
 * Functions and not snapshots: each call reads the state as it is at that moment.
 */
const state = documentStore.getState;
const dialog = mergeHistoryDialogStore.getState;

beforeAll(() => {
  registerDocumentModel();
  documentStore.installStoreSlice("test-merge", mergeSlice);
});

it("asks the user what to keep, and tells how it went", async () => {
  const kernel = new ScriptedKernel();
  state().attachKernel(kernel);
  state().loadDocument([{ id: "s", name: "s", kind: "sketch", suppressed: true }], {
    parameters: [{ id: "w", name: "wall", unit: "mm", value: 2 }],
  });
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  MERGE_HISTORY_COMMAND.run(state());
  dialog().setKeepVariables(false);
  // Not awaited yet, so that the next line sees the merge running before the kernel has answered.
  const merging = dialog().merge();
  expect(dialog()).toMatchObject({ open: true, merging: true });
  await kernel.finishAll();
  await merging;
  expect(state().parameters).toEqual([]);
  expect(dialog()).toMatchObject({ open: false, merging: false });

  state().loadDocument([]);
  expect(MERGE_HISTORY_COMMAND.availability(state()).reason).toBe("The History is empty.");
  // Opened directly, to reach the refusal of the merge itself behind the command's own check.
  dialog().setOpen(true);
  await Promise.all([dialog().merge(), kernel.finishAll()]);
  const error = "The History is empty: there is nothing to merge.";
  // The choice made before the first merge is still there, so closing and opening do not reset it.
  expect(dialog()).toMatchObject({ open: true, error, keepSketches: true, keepVariables: false });
  dialog().setOpen(false);
  dialog().setOpen(true);
  expect(dialog().error).toBeNull();

  // Nobody would see the reason in a dialog that was closed meanwhile.
  const late = dialog().merge();
  dialog().setOpen(false);
  await Promise.all([late, kernel.finishAll()]);
  setNotifier(null);
  // The error appears once, from the closed dialog; the earlier refusal was shown in the open one
  // and gave no notice.
  expect(notices).toEqual(["History merged: 1 steps became one. Undo brings them back.", error]);
});

it("is free for the next project while the former one's merge is still ending", async () => {
  const kernel = new ScriptedKernel();
  state().attachKernel(kernel);
  const steps = [{ id: "s", name: "s", kind: "sketch", suppressed: true }];
  state().loadDocument(steps);
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  const former = dialog().merge();
  // The same steps loaded again still count as another project.
  state().loadDocument(steps);
  dialog().setOpen(true);
  expect(dialog().merging).toBe(false);
  const merging = dialog().merge();
  await Promise.all([former, merging, kernel.finishAll()]);
  setNotifier(null);
  expect(dialog()).toMatchObject({ open: false, merging: false, error: null });
  // One notice for two merges: the former project's merge ends without a word.
  expect(notices).toEqual(["History merged: 1 steps became one. Undo brings them back."]);
});
