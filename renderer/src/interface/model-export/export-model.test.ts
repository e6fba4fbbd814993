/*
 * Drives exports from the document store down to the bytes that would be saved. The scripted
 * kernel makes a body of one triangle for each working step, so the number of triangles in a file
 * tells which steps and meshes went into it. An export first waits for the document to settle, so
 * where steps are still to be computed, a test lets the kernel finish while its export is pending.
 * The tests share the stores and one spy on saving, so they clear names, notices and recorded
 * calls between them.
 */
import { afterAll, afterEach, beforeAll, expect, it, vi } from "vitest";

import { getHost } from "#interface/host/get-host.ts";
import { openSketchStore } from "#interface/project-file/open-sketch.ts";
import { shellUiCoreModule } from "#interface/shell-ui/core-module.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { defineStoreSlice, type StoreSliceContext } from "#store/document/store-slice.ts";
import { itemsStore } from "#store/items-store.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { everybodyReacted, ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";

import { exportBody, exportModel } from "./export-model.ts";
import { countExportTriangles, exportStlFile, type StlExportRequest } from "./export-stl-file.ts";

const model = () => documentStore.getState();
/**
 * Takes the place of the user's answer: a path means that the file was saved, null that the user
 * cancelled. The bytes are recorded in both cases.
 */
const exportBinary = vi.spyOn(getHost().files, "exportBinary");

/** The header of a binary STL file, and its number of triangles. */
const read = (bytes: Uint8Array<ArrayBuffer>): string =>
  `${new TextDecoder().decode(bytes.subarray(0, 80)).replaceAll("\0", "")}: ${new DataView(bytes.buffer).getUint32(80, true)}`;

// The command that exports everything is looked up in the registry, so its modules must be
// installed before the first test.
beforeAll(() => {
  installModules([commandsModule, shellUiCoreModule]);
  model().loadDocument([]); // other tests use the same store
});
// Item names lie in a store of their own, so a rename is taken back here with an empty name.
afterEach(() => {
  setNotifier(null);
  itemsStore.getState().renameBody("body:a", "");
  model().loadDocument([]);
});
afterAll(() => exportBinary.mockRestore());

const step = (id: string, name = id) => ({ id, name, kind: "testStep", suppressed: false });

it("exports the latest model, with what is shown beside it, under the names that the user gave", async () => {
  const exportAll = findCommand("file.exportStlAll");
  // Without a body the command is unavailable, and says why.
  expect(exportAll?.availability(model()).reason).toBe("No bodies to export.");
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument([step("a", "Plate")], {
    projectName: " Box: 1/2 ",
    referenceMeshes: [scannedTriangle, { ...scannedTriangle, hidden: true }],
  });
  itemsStore.getState().renameBody("body:a", "Lid");
  exportBinary.mockResolvedValue({ path: "/x.stl" });

  const notices: string[] = [];
  setNotifier((text) => void notices.push(text));
  // Asked for before the second step is added, and still the file must hold it: two bodies and the
  // one mesh that isn't hidden make 3 triangles.
  const exported = exportModel("stl");
  model().addFeature(step("b", "Rib"));
  await kernel.finishAll();
  // The last body doesn't exist: that answers false and writes no file, so only two are expected
  // below.
  expect([await exported, await exportBody("stl", "body:a"), await exportBody("stl", "body:gone")]).toEqual([
    true,
    true,
    false,
  ]);
  const files = exportBinary.mock.calls.map(([bytes, ...rest]) => [read(bytes), ...rest]);
  const stl = [[{ name: "STL", extensions: ["stl"] }], "model/stl"];
  // The whole model is headed by the producer and named after the project, trimmed and without the
  // characters that file names can't hold. A single body gives its own name to both.
  expect(files).toEqual([
    ["VovaroVAD Korvath: 3", "Box_ 1_2.stl", ...stl],
    ["Lid: 1", "Lid.stl", ...stl],
  ]);

  // The command hands back no promise to wait for, so its failure must arrive as a notice. The
  // first notice, left out below, is the warning about the open scanned mesh.
  exportBinary.mockRejectedValue(new Error("The disk is full"));
  exportAll?.run(model());
  await vi.waitFor(() =>
    expect(notices.slice(1)).toEqual(["STL exported.", "Could not export the model: The disk is full"]),
  );
});

it("names no single body in the file of the whole model, though it has only one", async () => {
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument([step("a", "Extrude 1")], { projectName: "Phone stand" });
  await kernel.finishAll();
  // The user cancels here, but the name and the bytes were already handed over, which is all that
  // this test looks at.
  exportBinary.mockClear().mockResolvedValue(null);
  await exportModel("stl");
  expect(exportBinary.mock.calls.map(([bytes, name]) => [name, read(bytes)])).toEqual([
    ["Phone stand.stl", "VovaroVAD Korvath: 1"],
  ]);
});

it("exports what was just typed, also while the model is still rebuilt with it", async () => {
  const slice = defineStoreSlice<Pick<StoreSliceContext, "untilUndone">>((_set, _get, { untilUndone }) => ({
    untilUndone,
  }));
  // The slice only passes on a function that the store gives to its slices, so that the test can
  // start a pending change.
  documentStore.installStoreSlice("typed", slice);
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument([step("a")]);
  await kernel.finishAll();
  exportBinary.mockClear().mockResolvedValue({ path: "/x.stl" });

  let end: (() => void) | undefined;
  const change = slice.of(model()).untilUndone(
    async () => {
      await new Promise<void>((resolve) => (end = resolve));
      model().addFeature(step("b"));
    },
    () => {},
  );
  // At this moment the second step isn't even in the document. The export must wait for the
  // change, and then for the kernel, to write 2 triangles instead of 1.
  const exported = exportModel("stl");
  await everybodyReacted();
  end?.();
  await change;
  await kernel.finishAll();
  await exported;
  expect(exportBinary.mock.calls.map(([bytes]) => read(bytes))).toEqual([expect.stringMatching(/: 2$/u)]);
});

it("exports no project that was opened meanwhile", async () => {
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument([step("a")]);
  exportBinary.mockClear();
  const exported = exportModel("stl");
  model().loadDocument([step("b")]);
  // Both are awaited together, so that the rejection has a handler whenever it comes, also while
  // the kernel is still finishing.
  await Promise.all([expect(exported).rejects.toThrow("Another project was opened meanwhile."), kernel.finishAll()]);
  expect(exportBinary).not.toHaveBeenCalled();
});

it("doesn't export the former bodies when the computation of a step was cancelled during the next tool", async () => {
  registerBoxTool();
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument([step("a")]);
  await kernel.finishAll();
  exportBinary.mockClear().mockResolvedValue({ path: "/x.stl" });
  // From here on the evaluation holds the body of the first step only, while the document has two.
  // Cancelling the tool must not make that old result pass as current.
  model().addFeature(step("b"));
  await everybodyReacted();
  model().beginFeatureTool(boxDraft({}));
  model().cancelKernelWork();
  model().cancel();
  kernel.becomeReady();
  await expect(exportModel("stl")).rejects.toThrow("The model is not up to date. Computation cancelled.");

  // Once computed again, the same document exports both bodies.
  model().evaluateAgain();
  await Promise.all([exportModel("stl"), kernel.finishAll()]);
  expect(exportBinary.mock.calls.map(([bytes]) => read(bytes))).toEqual([expect.stringMatching(/: 2$/u)]);
});

it("exports the chosen bodies as STL, one file or several, until the user cancels", async () => {
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument(
    ["a", "b", "c"].map((id) => step(id)),
    { projectName: "Box" },
  );
  await kernel.finishAll();
  model().hideBodies(["body:b"]);
  // Answers the number of saved files, followed by each file that was offered to the user, so a
  // cancelled one is listed but not counted.
  const save = async (request: Partial<StlExportRequest>, client: ScriptedKernel | null = kernel) => {
    exportBinary.mockClear();
    const files = await exportStlFile({ scope: "all", format: "binary", resolution: "current", ...request }, client);
    return [files, ...exportBinary.mock.calls.map(([bytes, name]) => `${name} ${read(bytes)}`)];
  };

  exportBinary.mockResolvedValue({ path: "" });
  expect(await save({ scope: "visible" })).toEqual([1, "Box.stl VovaroVAD Korvath: 2"]);
  // Nothing has been selected yet.
  await expect(save({ scope: "selected" })).rejects.toThrow("No bodies to export.");
  await expect(save({ resolution: "fine" }, null)).rejects.toThrow("The CAD kernel is not available.");
  // The second file is cancelled: one was saved, and the user isn't asked about the third.
  exportBinary.mockResolvedValueOnce({ path: "" }).mockResolvedValueOnce(null);
  expect(await save({ scope: "each" })).toEqual([1, "a.stl a: 1", "b.stl b: 1"]);
  // Now two names differ only in case, and on many disks one file would replace the other. The
  // file name gets a number, while the title inside stays as the user wrote it.
  itemsStore.getState().renameBody("body:b", "A");
  exportBinary.mockResolvedValue({ path: "" });
  expect(await save({ scope: "each" })).toEqual([3, "a.stl a: 1", "A (2).stl A: 1", "c.stl c: 1"]);
  itemsStore.getState().renameBody("body:b", "");

  const asked: unknown[] = [];
  // Answers a mesh with 9 indices, so 3 triangles, where the shown one has 1: the count below can
  // only come from the mesh made for the export.
  kernel.exportMesh = async (features, options) => {
    asked.push(features.length, options);
    const { mesh } = scriptedResult(features).bodies[0] ?? {};
    return mesh ? [{ id: "body:b", name: "", color: "", mesh: { ...mesh, indices: new Uint32Array(9) } }] : [];
  };
  // This body is still hidden, but a selected body counts all the same.
  model().setSelection([{ kind: "body", bodyId: "body:b" }]);
  const counted = await countExportTriangles({ scope: "selected", resolution: "coarse" }, kernel);
  expect(counted).toEqual([{ id: "body:b", name: "b", triangles: 3 }]);
  // The kernel gets all three steps, though only one body is asked for.
  expect(asked).toEqual([3, { bodyIds: ["body:b"], tolerance: 0.1, angularTolerance: 0.5 }]);
});

it("warns of a mesh with holes", async () => {
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument([], { referenceMeshes: [scannedTriangle] });
  await kernel.finishAll();
  exportBinary.mockResolvedValue({ path: "/x.stl" });
  await exportModel("stl");
  // The warning takes the place of the message of success, so there is only one notice.
  expect(notices).toEqual(['The exported mesh of "Scan" has holes. Check it before printing.']);
});

it("says what the file lacks: failing steps, and the change of a running tool or an open sketch", async () => {
  registerBoxTool();
  const notices: unknown[] = [];
  setNotifier((...notice) => notices.push(notice));
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  model().loadDocument([step("a")]);
  exportBinary.mockResolvedValue({ path: "/x.stl" });
  // The kernel must finish alongside, since the export waits for it.
  const exportNow = () => Promise.all([kernel.finishAll(), exportModel("stl")]);

  // This step isn't in the document and the tool has changed nothing yet, so the first export has
  // nothing to warn of.
  openSketchStore.setState({ step: step("new") });
  model().beginFeatureTool(boxDraft());
  await exportNow();
  model().updateFeatureDraft(() => boxDraft({ size: 2 }));
  await kernel.finishAll();
  await exportNow();
  model().cancel();
  // Now the open sketch belongs to a step of the document, so its unfinished change would be
  // missed in the file.
  openSketchStore.setState({ step: step("a") });
  await exportNow();
  openSketchStore.setState({ step: null });
  model().addFeature({ ...step("b", "Shell 1"), fails: "Too thick" });
  await exportNow();
  // One notice for each export, in order. The file is saved every time; a warning only adds what
  // it lacks.
  expect(notices).toEqual([
    ["STL exported.", "info"],
    [expect.stringContaining("choose Done, then export again."), "warning"],
    [expect.stringContaining("choose Finish, then export again."), "warning"],
    ['STL exported. It lacks what fails in the History: "Shell 1".', "warning"],
  ]);
});
