/*
 * Tests the merge action from end to end: a real document store, items store and edit lease, with
 * a kernel that works only when told to. The kernel is given a toy file format, JSON with a box
 * and a name per body, so export and import can be followed by eye. Tests start a merge, let the
 * kernel finish some or all of its work, and then await the result; what happens in between stands
 * for the user or another writer.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { EMPTY_ITEMS_META, pruneItemsMeta } from "#foundation/model/items/items-meta.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { createDocumentStore, type DocumentStore } from "#store/document/document-store.ts";
import { acquireLease, currentLease, releaseLease } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";
import { everybodyReacted, ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { mergeSlice, type MergeResult } from "./merge-slice.ts";

const step = (id: string, kind: string, fields: object = {}): FeatureRecord => ({
  id,
  name: id,
  kind,
  suppressed: false,
  ...fields,
});
const sketch = step("s", "sketch", { plane: { kind: "plane", plane: "XY", offset: 0 }, dimensions: [] });
const profile = { kind: "sketch", featureId: "s" };
/**
 * The two extrudes stand 50 apart, so a body can be recognised by its place after the file has
 * changed the order.
 */
const lid = step("lid", "extrude", { at: 0, profile });
const box = step("box", "extrude", { at: 50, profile });
const glass = step("glass", "setAppearance", { bodyId: "body:box", color: "#FFFFFF", opacity: 0.5 });
const wall: Parameter = { id: "w", name: "wall", unit: "mm", value: 2 };
const ALL = { keepSketches: true, keepVariables: true };

type FileBody = Pick<ResultBody, "min" | "max" | "name">;

/** A model of boxes, each at its step's place. A file holds the boxes in the opposite order. */
function modelOf(features: readonly FeatureRecord[]): EvaluationResult {
  // Other kinds, such as setAppearance, make no bodies here and leave none changed.
  const made = scriptedResult(features.filter(({ kind }) => kind === "extrude" || kind === "sketch"));
  const bodies = made.bodies.map((body) => {
    // A step at 50 gives a body from x = 50 to x = 60; y and z go from 0 to 10.
    const at = Number(features.find(({ id }) => id === body.createdBy)?.at);
    return Object.assign(body, { min: [at, 0, 0], max: [at + 10, 10, 10] });
  });
  const imported = features.flatMap(({ id, kind, data }) => {
    if (kind !== "importStep") return [];
    // Reads back what exportStep below has written: the data of an import step is the file in
    // base64.
    const file: readonly FileBody[] = JSON.parse(new TextDecoder().decode(base64ToBytes(String(data))));
    // A scripted body supplies the fields that the toy file lacks; the file then sets the box and
    // the name, and the id counts the place in the file.
    const [pattern] = scriptedResult([step(id, "extrude")]).bodies;
    return file.map((body, n) => Object.assign({}, pattern, body, { id: `body:${id}:${n}` }));
  });
  return { ...made, bodies: [...bodies, ...imported] };
}

let kernel: ScriptedKernel;
let store: DocumentStore;
const state = () => store.getState();

beforeAll(registerDocumentModel);
// The lease is shared by all tests, and one left over would refuse the merges of the next.
afterEach(() => releaseLease(currentLease()?.id ?? ""));
beforeEach(async () => {
  kernel = new ScriptedKernel();
  kernel.evaluateSteps = modelOf;
  kernel.exportStep = async (features, ids = [], options = {}) => {
    // Only the bodies asked for go into the file, in the order of the model, which the last line
    // turns round.
    const bodies = modelOf(features).bodies.filter(({ id }) => ids.includes(id));
    const file = bodies.map(({ id, min, max }): FileBody => ({ min, max, name: options.names?.[id] ?? "" }));
    return new TextEncoder().encode(JSON.stringify(file.toReversed()));
  };
  store = createDocumentStore();
  store.installStoreSlice("merge", mergeSlice);
  // The items store is shared as well, while the document store is new for each test.
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
  state().attachKernel(kernel);
  state().loadDocument([sketch, lid, box, glass], { parameters: [wall] });
  // The first evaluation must be over, so that a test starts with bodies.
  await kernel.finishAll();
});

/**
 * Awaiting the merge before the kernel has finished would never end.
 */
async function merge(options = ALL): Promise<MergeResult> {
  const merging = mergeSlice.of(state()).mergeHistory(options);
  await kernel.finishAll();
  return merging;
}

it("folds the History into one step that holds the bodies, which keep their names, folders and looks", async () => {
  itemsStore.getState().renameBody("body:lid", "Cover");
  const folder = itemsStore.getState().createFolder({ keys: [bodyItemKey("body:box")], featureId: "box" });
  // Its step does not exist, so the folder must stay dead after the merge too.
  itemsStore.getState().createFolder({ name: "Of a deleted step", featureId: "gone" });
  state().hideBodies(["body:box"]);
  const before = state();

  const result = await merge();
  const [importId = "", glassId] = state().features.map(({ id }) => id);
  // The file holds box before lid, so box gets number 0 and lid number 1, the reverse of the old
  // History.
  const [newBox, newLid] = [`body:${importId}:0`, `body:${importId}:1`];
  expect(result).toEqual({
    ok: true,
    mergedFeatureId: importId,
    bodyMap: { "body:lid": newLid, "body:box": newBox },
    keptSketchIds: ["s"],
    removedSteps: 4,
    keptVariables: 1,
  });
  const name = { suppressed: false, name: "Merged History", fileName: "merged-history.step" };
  // The colour is that of the evaluated body: modelOf passes over appearance steps, so the #FFFFFF
  // of glass never reaches a body. Only the opacity of 0.5 comes from the step.
  expect(state().features).toEqual([
    { id: importId, kind: "importStep", structure: "assembly", wholeParts: true, data: expect.any(String), ...name },
    { ...glass, id: glassId, name: "Appearance of box", bodyId: newBox, color: "#B8BCC2" },
    sketch,
  ]);
  // Nothing is pending, as the merge hands its own evaluation to the store.
  expect(state()).toMatchObject({ evaluationPending: false, hiddenBodyIds: [newBox], selection: [] });
  // The name given by the user travels in the file; the other body keeps its own.
  expect(state().evaluation.bodies.map((body) => body.name)).toEqual(["box", "Cover"]);
  expect(itemsStore.getState().names[newLid]).toBe("Cover");
  expect(itemsStore.getState().parent[bodyItemKey(newBox)]).toBe(folder);
  // The folders left when those of steps outside the present History are pruned.
  const liveFolders = () => {
    const live = new Set(state().features.map(({ id }) => id));
    return pruneItemsMeta(itemsStore.getState(), live).folders.map(({ id }) => id);
  };
  expect(liveFolders()).toEqual([folder]);

  // It was hidden since the bodies were made of it.
  expect(state().sketchVisibility).toEqual({ s: false });

  // One undo brings back features, variables and evaluation, and nothing is left to undo: the
  // merge was a single step.
  state().undo();
  expect(state()).toMatchObject({ features: before.features, parameters: [wall], evaluation: before.evaluation });
  expect(state()).toMatchObject({ history: { canUndo: false }, hiddenBodyIds: ["body:box"] });
  state().redo();
  expect(state().hiddenBodyIds).toEqual([newBox]);
  expect(liveFolders()).toEqual([folder]);

  // Its folder is the step's again.
  state().undo();
  // This History has no box step, so a folder tied to box is pruned.
  state().loadDocument([sketch, lid]);
  expect(liveFolders()).toEqual([]);
});

it("leaves nothing but the sketches of a History without bodies", async () => {
  // The suppressed sketch has no effect and is dropped, but it counts among the 2 removed steps.
  state().loadDocument([sketch, step("s2", "sketch", { suppressed: true })]);
  await kernel.finishAll();
  expect(await merge()).toMatchObject({ ok: true, mergedFeatureId: null, bodyMap: NO_ENTRIES, removedSteps: 2 });
  expect(state().features).toEqual([sketch]);
});

it.each<[message: string, prepare: () => void]>([
  ["The History is empty: there is nothing to merge.", () => state().loadDocument([])],
  [
    "Fix the failing steps first (Too thin).",
    () => state().loadDocument([lid, step("x", "extrude", { fails: "Too thin" })]),
  ],
  [
    "Move the History rollback bar to the end first: Merge History keeps the whole model.",
    () => state().setRollback("box"),
  ],
  [
    "Finish or cancel the running tool first.",
    () => store.setState({ activeTool: { kind: "test", phase: "preview" } }),
  ],
  ["The bodies could not be kept: Disk full", () => (kernel.exportStep = () => Promise.reject(new Error("Disk full")))],
  [
    "The bodies could not be kept: some did not come back from the file.",
    () => (kernel.exportStep = async () => new TextEncoder().encode("[]")),
  ],
  [
    "The merged model does not rebuild: Broken file",
    () => {
      // Fails only once an import step is there, so the old History still evaluates and the
      // refusal comes from the trial of the merged one.
      kernel.evaluateSteps = (features) => {
        const result = modelOf(features);
        return features.some(({ kind }) => kind === "importStep")
          ? { ...result, errors: { i: "Broken file" } }
          : result;
      };
    },
  ],
])("refuses: %s", async (message, prepare) => {
  prepare();
  await kernel.finishAll();
  const { features, parameters } = state();
  expect(await merge()).toEqual({ ok: false, message });
  // A refusal leaves the document as it was.
  expect([state().features, state().parameters]).toEqual([features, parameters]);
});

it("leaves a project alone that was opened meanwhile", async () => {
  state().renameFeature("lid", "Cover");
  const merging = mergeSlice.of(state()).mergeHistory(ALL);
  // The merge has only run up to its first wait when the other project replaces the document.
  state().loadDocument([sketch, box]);
  await kernel.finishAll();
  expect(await merging).toEqual({ ok: false, message: "Another project was opened meanwhile." });
  expect(state().features).toEqual([sketch, box]);
});

it("ends at once when another project is opened, and asks the kernel for nothing more", async () => {
  const exportStep = vi.spyOn(kernel, "exportStep");
  const merging = mergeSlice.of(state()).mergeHistory(ALL);
  await everybodyReacted();
  state().loadDocument([sketch, box]);
  // Awaited before the kernel finishes anything: the merge has to end by the change of project
  // alone.
  expect(await merging).toEqual({ ok: false, message: "Another project was opened meanwhile." });
  await kernel.finishAll();
  // Looked at after the kernel has caught up, so a late export would be noticed.
  expect(exportStep).not.toHaveBeenCalled();
});

it.each<[change: string, message: string, change: () => void]>([
  ["an edit", "The document changed meanwhile; try again.", () => state().renameFeature("lid", "Cover")],
  ["a new variable", "The document changed meanwhile; try again.", () => store.setState({ parameters: [] })],
  [
    "another writer",
    "Robot is working on the model. Stop it to edit.",
    () => void acquireLease({ holder: "external", label: "Robot" }),
  ],
])("changes nothing after %s", async (_change, message, change) => {
  const merging = mergeSlice.of(state()).mergeHistory(ALL);
  // Finishes one piece of work only, so that the change falls into the middle of the merge.
  await kernel.finish();
  change();
  await everybodyReacted();
  // Taken after the change, since the edit itself has to survive the refused merge.
  const { features, parameters } = state();
  await kernel.finishAll();
  expect(await merging).toEqual({ ok: false, message });
  expect([state().features, state().parameters]).toEqual([features, parameters]);
  // Items are moved only after the last test of the document and the lease, so a refusal leaves no
  // names behind.
  expect(itemsStore.getState().names).toEqual({});
});
