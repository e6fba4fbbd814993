/*
 * Drives the project file store through whole sessions of saving, opening, closing and crashing,
 * with a scripted host as disk and dialogs and a scripted kernel whose work ends when a test says
 * so. The host, the kernel and the store under test are made anew for each test, while the
 * document, item, sketch and UI stores are shared by the whole module and have to be put back. A
 * crash is played by opening a second window on the same host, so that what survives is what the
 * host holds. Time is faked, because copies of unsaved work are written by timers. Many tests hold
 * back an await on purpose, to act while a save, an opening or a template is still under way.
 */
import { afterEach, beforeAll, beforeEach, expect, it, test, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { registerFeatureKind } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { saveReferenceMeshes } from "#foundation/model/reference-mesh/stored-meshes.ts";
import { shellUiCoreModule } from "#interface/shell-ui/core-module.ts";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { defineStoreSlice, type StoreSliceContext } from "#store/document/store-slice.ts";
import { acquireLease, releaseLease } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { registerProjectTemplates, type ProjectTemplate } from "#store/modules/project-templates.ts";
import type { Store } from "#store/observable.ts";
import { everybodyReacted, ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";
import { ScriptedHost } from "#test/support/program/scripted-host.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";

import { openSketchStore } from "./open-sketch.ts";
import type { ProjectFileState } from "./project-file-state.ts";
import { createProjectFileStore } from "./project-file-store.ts";
import { setThumbnailRenderer } from "./thumbnail.ts";

/**
 * The recovery tests tell copies apart by the names of these steps, so the names must differ, and
 * the text of a project with the rib must not contain the plate's name.
 */
const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
const plate = extrudeStep("feature-extrude-2", "feature-sketch-1", { distance: 3 });
const rib = extrudeStep("feature-extrude-3", "feature-sketch-1", { distance: 9 });

const view = { target: [0, 0, 0], distance: 9, yaw: 0, pitch: 0 } as const;

/**
 * The tables of test.each are built before beforeEach has filled these, so a table may reach them
 * from inside its callbacks but not directly.
 */
let host: ScriptedHost;
let kernel: ScriptedKernel;
let store: Store<ProjectFileState>;
let stopAutosave: () => void;

/**
 * Reads the store afresh at each call. After openWindow there is another store, so a state that
 * was fetched before it belongs to the window that is gone.
 */
const file = (): ProjectFileState => store.getState();
const model = (): DocumentState => documentStore.getState();
/**
 * Takes the live document as well as a parsed file, so that both can be compared as one string;
 * outline and plate give their two names with a comma between them.
 */
const stepNames = ({ features }: { readonly features: readonly FeatureRecord[] }): string =>
  features.map(({ name }) => name).join();
/**
 * The default is the path where a save ends up when the test has not set chosenPath on the host.
 */
const written = (path = "/parts/new.orvk") => parseProjectFile(host.disk.get(path) ?? "");

/** The window opens, as after a crash: only what the host keeps has survived. */
function openWindow(): void {
  // The former store would otherwise go on watching the same document and write its copies to the
  // same host beside the new one. Before the very first window there is nothing to stop, hence the
  // question mark.
  stopAutosave?.();
  store = createProjectFileStore(documentStore, () => host);
  // The document store outlives the window, so it has to be emptied here. This is refused while
  // somebody holds the edit lease, so a test that takes the lease must release it before the next
  // window opens.
  file().newProject("Untitled", { keepHome: true });
  stopAutosave = file().startAutosave();
}
/**
 * The timers are faked in beforeEach, so awaiting a plain setTimeout in a test would hang; time
 * passes only by advancing it here. Afterwards the followers of the stores get their turn, so that
 * expectations see the settled state.
 */
async function wait(milliseconds: number): Promise<void> {
  await vi.advanceTimersByTimeAsync(milliseconds);
  await everybodyReacted();
}

// These registrations are module-wide and afterEach does not take them back, so once is enough.
beforeAll(async () => {
  registerDocumentModel();
  installModules([commandsModule, shellUiCoreModule]);
  // Packed once, before the timers stand still.
  await saveReferenceMeshes([scannedTriangle]);
});
beforeEach(() => {
  // What is not listed stays real, such as setImmediate and promises. Date is listed so that the
  // clock moves together with the timers.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"] });
  host = new ScriptedHost();
  kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  openWindow();
});
// Autosave stops first, so that emptying the shared stores is not followed as a change of the
// user's. The next test starts from a closed sketch and a document without steps.
afterEach(() => {
  stopAutosave();
  openSketchStore.setState({ step: null });
  model().loadDocument([]);
  vi.useRealTimers();
});

it("brings back all but the last two seconds after a crash", async () => {
  // Two undos and one redo leave outline and plate, with the rib still waiting to be redone. That
  // is what the file gets.
  for (const step of [outline, plate, rib]) model().addFeature(step);
  model().undo();
  model().undo();
  model().redo();
  await kernel.finishAll();
  expect([stepNames(model()), file().dirty]).toEqual([stepNames({ features: [outline, plate] }), true]);
  await file().save();
  expect([stepNames(written()), file().dirty, host.recoveryCopy]).toEqual([stepNames(model()), false, null]);

  // The rib comes back, so from here on the copy must hold three steps while the file holds two.
  // The rollback, the project's name and the body's name have to travel with it.
  model().redo();
  model().setRollback(plate.id);
  model().setProjectName("Shelf");
  itemsStore.getState().renameBody("body:feature-extrude-2", "Board");
  // Exactly the pause after which a copy is written. The renaming that follows gets no such pause
  // before the crash, so it is the one change that is lost.
  await wait(2000);
  model().renameFeature(plate.id, "Too late");

  openWindow();
  expect([stepNames(model()), itemsStore.getState().names]).toEqual(["", {}]);
  await file().checkRecovery();
  await file().restoreRecovery();
  await kernel.finishAll();
  expect(model()).toMatchObject({ projectName: "Shelf", rollbackBefore: plate.id, evaluation: { bodies: [] } });
  expect([model().features, itemsStore.getState().names]).toEqual([
    [outline, plate, rib],
    { "body:feature-extrude-2": "Board" },
  ]);
  // Recovered work belongs to no file, even though the project had been saved before the crash.
  // The next save therefore asks for a place again, which makes two dialogs on this host.
  expect(file()).toMatchObject({ dirty: true, filePath: null, recoveryOffer: null });
  await file().save();
  expect([host.dialogs, host.recoveryCopy]).toEqual([2, null]);
});

test.each<[what: string, isUnsaved: boolean, change: () => void]>([
  ["a step", true, () => model().addFeature(plate)],
  [
    "a step that is undone",
    false,
    () => {
      model().addFeature(plate);
      model().undo();
    },
  ],
  ["the project's name", true, () => model().setProjectName("Shelf")],
  ["a variable", true, () => documentStore.setState({ parameters: [{ id: "p", name: "w", unit: "mm", value: 1 }] })],
  ["an imported mesh", true, () => model().importReferenceMesh(scannedTriangle)],
  [
    "a mesh that a step generates",
    false,
    () => model().importReferenceMesh({ ...scannedTriangle, derivedFrom: plate.id }),
  ],
  ["a body's name", true, () => itemsStore.getState().renameBody("body:a", "Lid")],
  ["a saved view", true, () => uiStore.getState().setSavedViews([{ name: "Front", pose: view }])],
  ["an open sketch", true, () => openSketchStore.setState({ step: outline })],
  ["the selection", false, () => model().setSelection([{ kind: "body", bodyId: "body:a" }])],
])("counts %s as unsaved work: %s", async (_what, isUnsaved, change) => {
  // The flag must be right at once, without a timer or an await in between; the copy follows after
  // two seconds. Where nothing counts as unsaved, saving still has to answer true.
  change();
  expect(file().dirty).toBe(isUnsaved);
  await wait(2000);
  expect(host.recoveryCopy !== null).toBe(isUnsaved);
  expect(await file().save()).toBe(true);
  expect([file().dirty, host.recoveryCopy]).toEqual([false, null]);
});

it("gives the file a picture of the model, which stays until there is a new one", async () => {
  // The renderer below makes its single byte from the width that it is asked for, so this text
  // also pins down the size of the picture.
  const picture = "data:image/png;base64,IA==";
  model().loadDocument([outline, plate]);
  // The kernel has not finished, so there is no body to draw yet. The comma saves first and reads
  // the file afterwards.
  expect((await file().save(), written().thumbnail)).toBeUndefined();
  await kernel.finishAll();
  setThumbnailRenderer(async ({ width }) => new Blob([Uint8Array.of(width / 10)]));
  await file().save();
  expect(written().thumbnail).toBe(picture);
  // A picture that can't be drawn must not make the save fail; the file keeps the former one.
  setThumbnailRenderer(() => Promise.reject(new Error("The graphics context was lost")));
  expect([await file().save(), written().thumbnail]).toEqual([true, picture]);

  // After opening, the bodies are not there until the kernel is done. The picture has to come from
  // the opened file, or saving early would lose it.
  const path = "/parts/new.orvk";
  await file().openFromResult({ path, text: host.disk.get(path) ?? "" });
  expect(model().evaluation.bodies).toEqual([]);
  expect([await file().save(), written().thumbnail]).toEqual([true, picture]);
  // Now the kernel has finished and there is still no body, so the model is really empty and the
  // old picture goes.
  model().deleteFeature([outline.id, plate.id]);
  await kernel.finishAll();
  expect([await file().save(), written().thumbnail]).toEqual([true, undefined]);
  // The renderer is set for the whole module and afterEach does not reset it.
  setThumbnailRenderer(null);
});

// The name has a quote, which JSON must escape, and the characters $&, which String.replace would
// expand if the name were used as a replacement text. The extension in capitals must be cut off as
// well. A template's own name gives way to the file's name, as "Untitled" does; a name set by the
// user does not.
test.each<[what: string, begin: () => unknown, name: string]>([
  ["a new project", () => file().newProject(), 'Halter "v2" $&'],
  ["a project from a template", () => file().newFromTemplate("blank"), 'Halter "v2" $&'],
  ["a project with a name", () => model().setProjectName("Shelf"), "Shelf"],
])("gives %s the right name when it is saved", async (_what, begin, name) => {
  registerProjectTemplates("test", [BLANK]);
  const names = (path: string) => [model().projectName, written(path).projectName];
  await begin();
  model().addFeature(plate);
  host.chosenPath = '/parts/Halter "v2" $&.ORVK';
  await file().save();
  expect([...names(host.chosenPath), file().dirty]).toEqual([name, name, false]);
  // The undo takes back the step but not the name that the project got by being saved.
  model().undo();
  expect([model().projectName, file().dirty]).toEqual([name, true]);
});

// A project that is called "bracket" in bracket.orvk follows its file to "bracket v2". "Shelf"
// differs from the file's name, so it was chosen and stays.
test.each([
  ["called like its file", "bracket", "bracket v2"],
  ["with a name of its own", "Shelf", "Shelf"],
])("gives a project %s the right name when it is saved as another file", async (_what, name, newName) => {
  const text = await project(name, plate);
  await file().openFromResult({ path: "/parts/bracket.orvk", text });
  host.chosenPath = "/parts/bracket v2.orvk";
  await file().saveAs();
  expect([model().projectName, written(host.chosenPath).projectName, file().dirty]).toEqual([newName, newName, false]);
});

test.each([
  ["called like its file", "Untitled", "bracket v2", "bracket"],
  ["with a name of its own", "Shelf", "Shelf", "Shelf"],
])("gives a project %s the right name when its file was copied", async (_what, name, nameOfCopy, nameWithoutFile) => {
  model().setProjectName(name);
  model().addFeature(plate);
  host.chosenPath = "/parts/bracket.orvk";
  await file().save();
  const text = host.disk.get(host.chosenPath) ?? "";
  await file().openFromResult({ path: "/parts/bracket v2.orvk", text });
  expect([model().projectName, file().dirty]).toEqual([nameOfCopy, false]);
  // This name equals that of the file the project was copied from, but here somebody has typed it.
  // Saving to "bracket v2.orvk" must not replace it.
  model().setProjectName("bracket");
  await file().save();
  expect(model().projectName).toBe("bracket");
  await file().openFromResult({ path: null, text });
  expect([model().projectName, file().dirty]).toEqual([nameWithoutFile, false]);
});

it("keeps the name that a project gets while it is being saved", async () => {
  model().addFeature(plate);
  // The hook runs in the middle of the save. The new name must win over the one taken from the
  // file, and as the file lacks it, the project stays unsaved.
  host.beforeSave = async () => model().setProjectName("Shelf");
  await file().save();
  expect([model().projectName, file().dirty]).toEqual(["Shelf", true]);
});

it("names a project that was saved without a name after the file that it is opened from", async () => {
  const text = await project("Untitled", plate);
  // The backslashes have to separate folders on every platform: the last part is "bracket.orvk",
  // which leaves "bracket". Without a path there is no such part, and the project stays
  // "Untitled".
  await file().openFromResult({ path: "C:\\parts\\bracket.orvk", text });
  expect([model().projectName, file().dirty]).toEqual(["bracket", false]);
  await file().openFromResult({ path: null, text });
  expect([model().projectName, file().dirty]).toEqual(["Untitled", false]);
});

it("says so when a running tool's change is not in the saved file", async () => {
  registerBoxTool();
  model().addFeature(plate);
  model().beginFeatureTool(boxDraft());
  await kernel.finishAll();
  // The draft is still as the tool began it, so nothing of the user's is missing from the file and
  // no notice appears.
  await file().save();
  expect(uiStore.getState().notice).toBeNull();
  model().updateFeatureDraft(() => boxDraft({ size: 2 }));
  await kernel.finishAll();
  await file().save();
  expect(uiStore.getState().notice?.text).toContain("choose Done, then save again");
  expect(stepNames(written())).toBe(plate.name);
  // The document is shared, so a running tool would reach into the next test.
  model().cancel();
});

it("asks before closing loses a running tool's change, and saves the change with the rest", async () => {
  registerBoxTool();
  registerFeatureKind({ kind: "testBox", module: "test", label: "Box", validate: () => {} });
  model().addFeature(plate);
  await file().save();
  model().beginFeatureTool(boxDraft({ size: 2, targetBodyId: "body:a" }));
  // Before its preview is there.
  await file().requestCloseWindow();
  await kernel.finishAll();
  await wait(2000);
  // No copy can hold the change.
  expect([file().pendingAction, host.closeAnswers, host.recoveryCopy]).toEqual(["close", [], null]);

  // A step that can't be made is for the user to see to.
  model().updateFeatureDraft(() => boxDraft({ size: 3, fails: "No room" }));
  // The draft fails, so saving can't finish the tool. The window is told not to close, and the
  // file still holds just the plate.
  await kernel.finishAll();
  await file().saveThenProceed();
  expect([host.closeAnswers, stepNames(written())]).toEqual([[false], plate.name]);

  model().updateFeatureDraft(() => boxDraft({ size: 3, targetBodyId: "body:a" }));
  await kernel.finishAll();
  await file().requestCloseWindow();
  // Not awaited yet: the save waits until the kernel has checked the tool's step, and the kernel
  // finishes on the next line. Awaiting it here would hang.
  const saved = file().saveThenProceed();
  await kernel.finishAll();
  await saved;
  expect([host.closeAnswers, stepNames(written())]).toEqual([[false, true], `${plate.name},Box 1`]);
});

it("writes an open sketch where finishing it would put it", async () => {
  model().loadDocument([outline, plate]);
  // The marker stands before the plate, so a sketch with an id of its own goes between outline and
  // plate.
  model().setRollback(plate.id);
  openSketchStore.setState({ step: { ...outline, id: "feature-sketch-9", name: "New" } });
  await file().save();
  expect(stepNames(written())).toBe(`${outline.name},New,${plate.name}`);
  // This sketch has the outline's id, so it replaces the outline where it stands. "New" is missing
  // from the second file, which shows that saving an open sketch does not add it to the document.
  openSketchStore.setState({ step: { ...outline, name: "Edited" } });
  expect(file().dirty).toBe(true);
  await file().save();
  expect(stepNames(written())).toBe(`Edited,${plate.name}`);
});

it("writes long texts character for character, whether they need escaping or not", async () => {
  const imported = {
    id: "feature-import-4",
    name: "Import",
    suppressed: false,
    kind: "importStep",
    fileName: "a.step",
  };
  // Four characters 20,000 times make 80,000. The first text needs no escaping, the second ends
  // with a quote and a line break that do, and the third ends with base64 padding.
  const data = "QUJD".repeat(20_000);
  const features = [
    { ...imported, data },
    { ...imported, id: "feature-import-5", data: `${data}"\n` },
    { ...imported, id: "feature-import-6", data: `${data}=` },
  ];
  model().loadDocument(features);
  expect(parseProjectFile(await file().projectText()).features).toEqual(features);
});

it("writes recovery copies in pauses, in long work without any, and every minute", async () => {
  // Makes an edit every half second and calls itself with the time that is left, until none is.
  // The remaining time is part of the name, so each edit within a run is a real change.
  const editFor = async (milliseconds: number): Promise<void> => {
    if (milliseconds <= 0) return;
    model().setProjectName(`Shelf ${milliseconds}`);
    await wait(500);
    return editFor(milliseconds - 500);
  };
  // The last of ten edits falls at 4.5 seconds, so at 5 seconds just half a second is quiet. The
  // next 1.5 seconds complete the pause of two, and the first copy is written.
  await editFor(5000);
  expect(host.recoveryWrites).toBe(0);
  await wait(1500);
  expect(host.recoveryWrites).toBe(1);
  // 42 edits, none of them two seconds apart, still give two more copies: long work must not go
  // without one.
  await editFor(21_000);
  expect(host.recoveryWrites).toBe(3);
  // The pause after the last edit accounts for the fourth copy, the passing minute for the fifth.
  // After the save nothing is unsaved, so 200 seconds more add none.
  await wait(60_000);
  expect(host.recoveryWrites).toBe(5);
  await file().save();
  await wait(200_000);
  expect([host.recoveryWrites, host.recoveryCopy]).toEqual([5, null]);
});

it("keeps what changes while a project is being saved unsaved", async () => {
  model().addFeature(plate);
  // Comes after the text was taken, so the file has the old name. The save has succeeded all the
  // same, but must not clear the flag for a change that it does not hold.
  host.beforeSave = async () => model().renameFeature(plate.id, "Later");
  expect(await file().save()).toBe(true);
  expect([stepNames(written()), file().dirty]).toEqual([plate.name, true]);
  await wait(2000);
  expect(host.recoveryCopy?.text).toContain("Later");
});

it("never saves one project over another that was opened meanwhile", async () => {
  model().addFeature(plate);
  // Another project takes the document's place while the first is being written. The file gets the
  // first one; the path and the saved state must not pass to the second.
  host.beforeSave = async () => {
    file().newProject("Other");
    model().addFeature(rib);
  };
  await file().save();
  expect([stepNames(written()), file().filePath, file().dirty]).toEqual([plate.name, null, true]);
});

it("saves the project that was open when the key was pressed", async () => {
  // The plate has to be computed before the save, since the renderer that switches projects is
  // called only when there is something to draw.
  await kernel.finishAll();
  model().addFeature(plate);
  await kernel.finishAll();
  setThumbnailRenderer(async () => {
    file().newProject("Other");
    return new Blob([]);
  });
  // The second call must not save "Other" in the first one's place: it answers false and opens no
  // dialog of its own.
  expect(await Promise.all([file().save(), file().save()])).toEqual([true, false]);
  setThumbnailRenderer(null);
  expect([stepNames(written()), host.dialogs, file().filePath]).toEqual([plate.name, 1, null]);
});

it("asks once where to save when the key was pressed twice and the user cancels", async () => {
  model().addFeature(plate);
  // Null stands for a cancelled dialog. Both calls share the one answer, and a later save is free
  // to ask again.
  host.chosenPath = null;
  expect(await Promise.all([file().save(), file().save()])).toEqual([false, false]);
  expect(host.dialogs).toBe(1);
  host.chosenPath = "/parts/new.orvk";
  expect([await file().save(), host.dialogs]).toEqual([true, 2]);
});

it("tells why a project could not be saved, and leaves the window open", async () => {
  model().addFeature(plate);
  await file().requestCloseWindow();
  host.beforeSave = () => Promise.reject(new Error("The disk is full"));
  // A failed save must also answer the window that waits to close, with false, or it would go on
  // waiting. The chosen path is not taken over, as nothing was written there.
  await file().saveThenProceed();
  expect(file()).toMatchObject({ dirty: true, saving: false, busyMessage: null, filePath: null });
  expect([file().loadError, host.closeAnswers]).toEqual(["Could not save the project: The disk is full", [false]]);
});

it("saves what could not be opened again, but names the step to mend and counts it as unsaved", async () => {
  // JSON has no NaN, so the file can be written but not read back. The save answers false and yet
  // keeps the path, so the save after the mending needs no second dialog.
  model().addFeature({ ...plate, name: "Plate", distance: Number.NaN });
  expect(await file().save()).toBe(false);
  expect(host.disk.get("/parts/new.orvk")).toContain('"Plate"');
  expect(file()).toMatchObject({ dirty: true, filePath: "/parts/new.orvk" });
  expect(file().loadError).toMatch(/until the step “Plate” is mended.*features\[0\]\.distance/u);
  model().editFeatureParams(plate.id, { distance: 3 });
  expect([await file().save(), file().loadError, host.dialogs]).toEqual([true, null, 1]);
});

/**
 * Makes the text of a saved project in a window of its own. Opening a window empties the document
 * before and after, so call this before setting up what the test is about.
 */
const project = async (name: string, step: FeatureRecord): Promise<string> => {
  openWindow();
  model().addFeature(step);
  const text = await file().projectText(name);
  openWindow();
  return text;
};

test.each<[request: string, ask: () => Promise<void>, nameAfterwards: string]>([
  ["new", () => file().requestNew(), "Untitled"],
  ["open", () => file().requestOpen(), "Chosen"],
  [
    "openFile",
    () => file().requestOpenFile(async () => ({ path: null, text: host.disk.get("/a.orvk") ?? "" })),
    "Chosen",
  ],
  ["template", () => file().requestTemplate("blank"), "Empty part"],
])("asks about unsaved changes before %s", async (request, ask, nameAfterwards) => {
  registerProjectTemplates("test", [BLANK]);
  host.disk.set("/a.orvk", await project("Chosen", rib));
  host.chosenPath = "/a.orvk";
  model().setProjectName("Mine");
  await ask();
  expect([file().pendingAction, model().projectName]).toEqual([request, "Mine"]);
  // Cancelling must forget the request altogether: a confirmation that comes later finds nothing
  // to carry out.
  file().cancelPending();
  await file().confirmDiscard();
  expect([file().pendingAction, model().projectName]).toEqual([null, "Mine"]);

  await ask();
  // The user cancels the save dialog, so the changes are still unsaved and the request must not go
  // ahead. No window was asked to close, hence no answer to the host.
  host.chosenPath = null;
  await file().saveThenProceed();
  expect([model().projectName, host.closeAnswers]).toEqual(["Mine", []]);

  await ask();
  host.chosenPath = "/a.orvk";
  await file().confirmDiscard();
  expect([model().projectName, file().dirty]).toEqual([nameAfterwards, false]);
  // Nothing is unsaved any more, so the same request goes ahead without a question.
  await ask();
  expect(file().pendingAction).toBeNull();
});

it("keeps what it saves when the user opens the project's own file once more", async () => {
  model().addFeature(outline);
  await file().save();
  // This is read while the file holds only the outline. Once the changes are saved, the text is
  // out of date, and loading it would drop the plate that was just saved.
  const former = { path: file().filePath, text: host.disk.get("/parts/new.orvk") ?? "" };
  model().addFeature(plate);
  const openAgain = (): Promise<void> => file().requestOpenFile(async () => former);
  await openAgain();
  await file().saveThenProceed();
  expect([stepNames(model()), stepNames(written())]).toEqual([
    stepNames({ features: [outline, plate] }),
    stepNames(model()),
  ]);
  // Without unsaved changes, or when these are given up, the file counts.
  await openAgain();
  expect([stepNames(model()), file().filePath]).toEqual([outline.name, "/parts/new.orvk"]);
  model().addFeature(rib);
  await openAgain();
  await file().confirmDiscard();
  expect(stepNames(model())).toBe(outline.name);
});

/**
 * Its build adds no step, and the tests create it without setting a template session.
 */
const BLANK = { id: "blank", name: "Empty part", description: "", build: async () => {} };

it("closes the window at once without unsaved changes, and without a trace of those that were given up", async () => {
  await file().requestCloseWindow();
  model().addFeature(plate);
  await wait(2000);
  // No answer goes to the host while the question is open, so the list still holds just the first
  // one.
  await file().requestCloseWindow();
  expect([host.closeAnswers, host.recoveryCopy !== null]).toEqual([[true], true]);
  await file().confirmDiscard();
  expect([host.closeAnswers, host.recoveryCopy]).toEqual([[true, true], null]);
});

it("goes on with what was asked for once the changes are saved, whoever saved them", async () => {
  model().addFeature(plate);
  host.beforeSave = () => new Promise((resolve) => void setTimeout(resolve, 500));
  // The save takes 500 milliseconds of faked time and is left running, so that the request for a
  // new project arrives in the middle of it. When it ends, the request goes ahead without the user
  // answering.
  const saving = file().save();
  await everybodyReacted();
  await file().requestNew();
  expect(file().pendingAction).toBe("new");
  await wait(500);
  expect([await saving, file().pendingAction, model().features]).toEqual([true, null, []]);
});

/**
 * Leaves the new window with the copy on offer, neither restored nor discarded.
 */
async function crashWith(step: FeatureRecord): Promise<void> {
  model().addFeature(step);
  await wait(2000);
  openWindow();
  await file().checkRecovery();
}

it("keeps the unsaved work of an earlier run until the user recovers or discards it", async () => {
  await crashWith(plate);
  const { recoveryOffer } = file();
  expect(recoveryOffer?.text).toContain(plate.name);
  file().postponeRecovery();
  file().newProject();
  model().addFeature(rib);
  // The postponed copy and that of the new project exist side by side. Saving removes the rib's
  // own copy, and the plate's comes to the front again.
  await wait(2000);
  expect(host.recoveryCopy?.text).not.toContain(plate.name);
  await file().save();
  expect([file().recoveryOffer, host.recoveryCopy?.text]).toEqual([null, recoveryOffer?.text]);

  openWindow();
  await file().checkRecovery();
  await file().dismissRecovery();
  expect([file().recoveryOffer, host.recoveryCopy]).toEqual([null, null]);
});

it("counts a tool's step as unsaved that only waits for its last check", () => {
  documentStore.setState({ isToolFinishing: true });
  expect(file().dirty).toBe(true);
  documentStore.setState({ isToolFinishing: false });
  expect(file().dirty).toBe(false);
});

it("counts a change that the kernel still tries as unsaved, and saves it once it is made", async () => {
  // This slice exists to get hold of untilUndone, which is handed to slices when they are
  // installed.
  const slice = defineStoreSlice<Pick<StoreSliceContext, "untilUndone">>((_set, _get, { untilUndone }) => ({
    untilUndone,
  }));
  documentStore.installStoreSlice("test", slice);
  let end: (() => void) | undefined;
  const change = slice.of(model()).untilUndone(
    async () => {
      await new Promise<void>((resolve) => (end = resolve));
      model().addFeature(plate);
    },
    () => {},
  );
  expect(file().dirty).toBe(true);
  const saving = file().save();
  await everybodyReacted();
  // The change ends only after the save has begun, so the save has to wait for it to get the plate
  // into the file. Awaiting the save before this line would hang.
  end?.();
  await change;
  expect([await saving, stepNames(written()), file().dirty]).toEqual([true, plate.name, false]);
});

it("asks about what was done before the copy was found", async () => {
  await crashWith(plate);
  model().addFeature(rib);
  // Recovering replaces the document like any opening, so it asks about the rib first and reports
  // itself as "open". Cancelling leaves the offer in place.
  await file().requestRecovery();
  expect([stepNames(model()), file().pendingAction]).toEqual([rib.name, "open"]);
  file().cancelPending();
  expect([stepNames(model()), file().recoveryOffer !== null]).toEqual([rib.name, true]);
  await file().requestRecovery();
  await file().confirmDiscard();
  expect(stepNames(model())).toBe(plate.name);
});

it("still has the work that was put off after further crashes", async () => {
  await crashWith(plate);
  file().postponeRecovery();
  await crashWith(rib);
  file().postponeRecovery();
  // A project without steps is not worth offering, so after this third crash the offer is the
  // rib's copy. Discarding that one moves the offer on to the plate's.
  model().setProjectName("Nothing but a name");
  await wait(2000);
  openWindow();
  await file().checkRecovery();
  expect(file().recoveryOffer?.text).toContain(rib.name);
  await file().dismissRecovery();
  await file().restoreRecovery();
  expect(stepNames(model())).toContain(plate.name);
  await file().save();
  await everybodyReacted();
  expect(host.recoveryCopies).toEqual([]);
});

it("does not lose earlier work to a window that never asked about it", async () => {
  model().addFeature(plate);
  await wait(2000);
  openWindow();
  model().addFeature(rib);
  await wait(2000);
  expect(host.recoveryCopy?.text).not.toContain(plate.name);
  // The undo leaves nothing unsaved, so this window's own copy goes. The earlier one, which it
  // never asked about, must remain.
  model().undo();
  await everybodyReacted();
  expect(host.recoveryCopy?.text).toContain(plate.name);
});

it("lets no slow copy outlive the save that made it needless", async () => {
  model().addFeature(plate);
  // The write begins after the pause and takes five seconds, so the save overtakes it. It still
  // completes later, which the count of one shows, but its copy must be gone afterwards.
  host.beforeRecoveryWrite = () => new Promise((resolve) => void setTimeout(resolve, 5000));
  await wait(2000);
  await file().save();
  expect(host.recoveryWrites).toBe(0);
  await wait(5000);
  expect([host.recoveryWrites, host.recoveryCopy]).toEqual([1, null]);
});

// The columns after the change are the offer, the error after trying to restore, and what becomes
// of the copy. The patterns rely on the layout of the written text, such as the two spaces before
// the closing bracket; if that changes, they replace nothing.
test.each([
  ["no project at all", () => "{}", null, null, null],
  ["nothing in it", (text: string) => text.replace(/"features": \[.*?\n  \]/su, '"features": []'), null, null, "kept"],
  [
    "a newer format",
    (text: string) => text.replace('"schemaVersion": 3', '"schemaVersion": 99'),
    "offered",
    expect.stringContaining("Update the app to open it"),
    "kept",
  ],
])("offers a recovery copy with %s", async (_what, change, offer, problem, fate) => {
  await crashWith(plate);
  const text = change(host.recoveryCopy?.text ?? "");
  host.recoveryCopies = [{ text, when: "2030-01-01T00:00:00.000Z" }];
  openWindow();
  await file().checkRecovery();
  expect(file().recoveryOffer && "offered").toBe(offer);
  await file().restoreRecovery();
  expect(file()).toMatchObject({ recoveryOffer: null, loadError: problem });
  expect([model().features, host.recoveryCopy && "kept"]).toEqual([[], fate]);
});

it("leaves everything as it was when a project can't be opened", async () => {
  const text = await project("Other", rib);
  model().addFeature(plate);
  await file().save();
  model().setProjectName("Mine");
  const before = { filePath: "/parts/new.orvk", dirty: true, loadError: null };
  const open = (opened: string) => file().openFromResult({ path: "/other.orvk", text: opened });

  expect(await open("{}")).toBe(false);
  expect(file()).toMatchObject({ ...before, loadError: expect.stringContaining("not a VovaroVAD Korvath project") });
  // While the assistant holds the lease, opening, a new project and a template are all refused,
  // and none of them leaves an error or touches the document.
  const lease = acquireLease({ holder: "assistant", label: "Assistant" });
  expect([await open(text), file().newProject(), await file().newFromTemplate("blank")]).toEqual([false, false, false]);
  releaseLease(lease?.id ?? "");
  expect(file()).toMatchObject(before);
  expect([model().projectName, stepNames(model())]).toEqual(["Mine", plate.name]);

  // Reading takes time, and the new project is asked for meanwhile. The latest wish counts, so the
  // opening gives up with false instead of replacing "Quick".
  const slow = open(text);
  file().newProject("Quick");
  expect([await slow, model().projectName]).toEqual([false, "Quick"]);
  uiStore.getState().notify("Select a face.", "warning");
  expect([await open(text), file().filePath, file().dirty]).toEqual([true, "/other.orvk", false]);
  expect(uiStore.getState().notice).toBeNull();
});

it("models a new project from its template, as one that undo does not take apart", async () => {
  const disposed: string[] = [];
  const session = {
    // Ignores the method and adds a plate under the given id, which is enough to count the
    // template's steps.
    handle: async (_method: string, step: object) => model().addFeature({ ...plate, ...step }),
    dispose: () => void disposed.push(model().projectName),
  };
  const box: ProjectTemplate = {
    id: "test-box",
    name: "Box",
    description: "",
    async build(call) {
      await call("feature.create", { id: "a" });
      await call("feature.create", { id: "b" });
    },
  };
  const broken = { ...box, id: "test-broken", name: "Broken", build: () => Promise.reject(new Error("No steps")) };
  registerProjectTemplates("test", [box, broken]);
  expect([await file().newFromTemplate("test-box"), file().loadError]).toEqual([
    false,
    "The CAD kernel is not available; templates need it.",
  ]);
  file().setTemplateSession(() => session);
  // Left running, because its message shows only meanwhile and its steps wait for the kernel.
  const created = file().newFromTemplate("test-box");
  expect(file().busyMessage).toBe("Creating “Box”…");
  await kernel.finishAll();
  expect([await created, model().features.map(({ id }) => id), model().history.canUndo]).toEqual([
    true,
    ["a", "b"],
    false,
  ]);
  expect(file()).toMatchObject({ dirty: false, busyMessage: null, loadError: null });

  // Another project is opened without a question, and gets nothing of the template.
  const abandoned = file().newFromTemplate("test-box");
  // The template's first step is in place, but it is not the user's change, so the next project
  // may replace it without a question. The second step must not land there.
  expect([model().features.length, file().dirty]).toEqual([1, false]);
  file().newProject("Quick");
  await kernel.finishAll();
  expect([await abandoned, model().projectName, model().features]).toEqual([false, "Quick", []]);

  expect(await file().newFromTemplate("test-broken")).toBe(false);
  // Each session is disposed of, also after giving up and after a failure. The abandoned one ends
  // when "Quick" has already taken its place, hence that name in the middle.
  expect([model().projectName, model().features, disposed]).toEqual(["Broken", [], ["Box", "Quick", "Broken"]]);
  expect(file().loadError).toBe("Could not create “Broken”: No steps");
});
