/*
 * Runs whole imports against the real stores and a scripted kernel, from `importFiles` to the
 * document, the notices and the report. Meshes need no answer from the kernel, but steps do: such
 * a test starts the flow, waits until the job is at its kernel stage, acts as the user if it wants
 * to, and then lets the kernel finish. The stores are shared by all tests, so they are reset
 * around each one.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";

import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { setCameraCommandSink, type CameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { acquireLease, releaseLease } from "#store/edit-lease.ts";
import { registerFileImporter } from "#store/imports/file-importers.ts";
import { itemsStore } from "#store/items-store.ts";
import { setNotifier } from "#store/notices.ts";
import { binaryStl, boxTriangles, PLATE_DXF } from "#test/support/files/sample-meshes.ts";
import { ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";

import { followDocument } from "../follow-document.ts";
import { interopStore } from "../interop-store.ts";
import { openMeshToSolid, setMeshSolidRequest } from "../mesh-to-solid/analysis.ts";
import { confirmMeshToSolid } from "../mesh-to-solid/conversion.ts";

import { confirmDxf } from "./import-drawing.ts";
import { importFiles } from "./import-files.ts";
import { cancelJob } from "./import-job.ts";
import { resolveUnitOffer } from "./unit-question.ts";

const kernel = new ScriptedKernel();
/**
 * The getters are kept, not the states, so that each call sees the newest state.
 */
const state = documentStore.getState;
const interop = interopStore.getState;
let notices: string[] = [];

const stl = (name: string, size = 30): File => new File([binaryStl(boxTriangles(size))], `${name}.stl`);
/**
 * A header is enough, as the scripted kernel makes up the result.
 */
const STEP = new File(["ISO-10303-21;"], "gear.step");
const meshNames = (): string[] => state().referenceMeshes.map(({ name }) => name);
const stepNames = (): string[] => state().features.map(({ name }) => name);
/**
 * Looks every millisecond, since a stage may be over soon.
 */
const until = (condition: () => unknown) => vi.waitUntil(condition, { timeout: 20_000, interval: 1 });
/**
 * `addImportStep` sets this stage after it has committed the step, so the step is in the document
 * from here on.
 */
const kernelIsAsked = () => until(() => interop().job?.stage === "kernel");

async function withKernel(flow: Promise<void>): Promise<void> {
  // The flow can't be awaited first: it waits for the kernel, which finishes only when told to.
  await kernelIsAsked();
  await kernel.finishAll();
  await flow;
}

function failSteps(kind: string): void {
  // Marks the steps of one kind as failing with "Broken" and leaves the others alone. `beforeEach`
  // puts the usual script back.
  kernel.evaluateSteps = (steps) =>
    scriptedResult(steps.map((step) => (step.kind === kind ? Object.assign({ fails: "Broken" }, step) : step)));
}

state().attachKernel(kernel);
followDocument();
setNotifier((text) => notices.push(text));

beforeEach(async () => {
  kernel.evaluateSteps = scriptedResult;
  kernel.becomeReady();
  state().loadDocument([]);
  // Lets the evaluation of the empty document end here, so that it doesn't run into the test.
  await kernel.finishAll();
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
  // Emptied last, so that nothing said during the reset is counted.
  notices = [];
});
// Several tests expect no report, and `beforeEach` doesn't clear it.
afterEach(() => interopStore.setState({ report: null }));

describe("a batch of files", () => {
  it.each([
    [new File(["solid"], "b.stl"), '"b.stl" has no usable triangles.'],
    [new File([""], "b.step"), "The file is empty."],
    [new File([""], "b.sldprt"), "b.sldprt"],
    [new File([""], "b.tar.gz"), "Unsupported file type."],
    [new File(["?"], "b.TIFF"), "b.TIFF has 1 byte"],
  ])("ends at a file that fails (%#)", async (file, reason) => {
    // The bad file stands in the middle: "a" must stay imported, and "c" must not be begun but
    // named in the notice.
    await importFiles([stl("a"), file, stl("c")]);
    expect([meshNames(), stepNames(), interop().job]).toEqual([["a"], [], null]);
    const title = `Could not import "${file.name}"`;
    expect(interop().report).toEqual({ title, tone: "error", lines: [expect.stringContaining(reason)] });
    expect(notices.at(-1)).toBe('Not imported yet: "c.stl".');
  });
  // Registered while the tests are collected, so it is there for the cases above as well. "b.TIFF"
  // shows that the case of an extension doesn't matter.
  registerFileImporter({
    id: "test.picture",
    module: "test",
    label: "Picture",
    extensions: ["tiff"],
    // The text an importer resolves with becomes the line of the error report. Here it shows that
    // name and bytes have arrived: "?" is 1 byte.
    importFile: async ({ name, bytes }) => `${name} has ${bytes.length} byte`,
  });

  // Only a cancel by the user is told of. A newer import speaks for itself, and after a change of
  // project nothing is said.
  it.each([
    ["Cancel", cancelJob, [], ["Import cancelled; the document is unchanged."]],
    ["a newer import", () => importFiles([stl("new")]), ["new"], ["Imported 1 reference mesh, 12 triangles."]],
    ["another project", () => state().loadDocument([]), [], []],
  ])("ends with %s", async (_, interrupt, left, said) => {
    // The import is called first and runs up to its first wait, so the interruption meets it
    // before any mesh is added.
    await Promise.all([importFiles([stl("a"), stl("b")]), interrupt()]);
    expect([meshNames(), interop().report, interop().job, notices]).toEqual([left, null, null, said]);
  });

  it("changes nothing while an agent works", async () => {
    const lease = acquireLease({ holder: "external", label: "Agent" });
    await importFiles([stl("a")]);
    // Released before the checks, so that a failing one doesn't leave the lease to the next tests.
    releaseLease(lease?.id ?? "");
    expect([meshNames(), interop().report?.tone]).toEqual([[], "error"]);
  });

  it("asks once about all meshes that look alike", async () => {
    // Sizes 2 and 19.9 share the guess of inches, 0.5 is taken for metres, and 20 is large enough
    // to raise no question.
    await importFiles([stl("a", 2), stl("b", 0.5), stl("c", 19.9), stl("d", 20)]);
    expect(interop().unitOffers.map(({ hint, meshIds }) => [hint, meshIds.length])).toEqual([
      ["in", 2],
      ["m", 1],
    ]);
    // Answers the first offer, the one in inches: 2 becomes 20 and 19.9 becomes 199. The next
    // answer keeps 0.5 as it is, which rounds to 1.
    resolveUnitOffer("cm");
    resolveUnitOffer("mm");
    // Reads the stored bounds and the positions, because both must be scaled together.
    const sizes = state().referenceMeshes.map(({ max, positions }) => [
      Math.round(max[0]),
      Math.round(Math.max(...positions)),
    ]);
    expect([sizes, interop().unitOffers]).toEqual([
      [
        [20, 20],
        [1, 1],
        [199, 199],
        [20, 20],
      ],
      [],
    ]);
  });

  it("files and selects the groups of an OBJ", async () => {
    // Group "a" belongs to the object "car" and so gets a folder within that of the file. "wheel"
    // has no groups, and lies directly in the file's folder.
    await importFiles([new File(["v 0 0 0\nv 90 0 0\nv 0 90 0\no car\ng a\nf 1 2 3\no wheel\nf 1 2 3"], "toy.obj")]);
    const { folders, parent } = itemsStore.getState();
    const [toy, car] = folders;
    expect([toy?.name, car?.name, parent[`folder:${car?.id}`]]).toEqual(["toy", "car", toy?.id]);
    expect(state().referenceMeshes.map(({ id }) => parent[`mesh:${id}`])).toEqual([car?.id, toy?.id]);
    expect([state().selection.length, notices]).toEqual([2, ["Imported 2 reference meshes, 2 triangles."]]);
  });
});

describe("a STEP file", () => {
  // Stands for a step that the user adds while the import is still running.
  const OWN_STEP = { id: "own", name: "Own", kind: "box", suppressed: false };

  it.each([
    ["is undone when it fails", false, []],
    ["is deleted when it fails after the user has gone on", true, ["Own"]],
  ])("%s", async (_, goesOn, left) => {
    failSteps("importStep");
    const flow = importFiles([STEP]);
    // The user's step must come after the import's, or it would not count as a later change.
    await kernelIsAsked();
    if (goesOn) state().addFeature(OWN_STEP);
    await withKernel(flow);
    // Without later changes the import is undone, which leaves nothing to undo. After the user's
    // step it is deleted instead, so the history remains.
    expect([stepNames(), state().history.canUndo, interop().report?.lines]).toEqual([left, goesOn, ["Broken"]]);
  });

  it.each([
    ["nothing else", false, []],
    ["what the user has done meanwhile", true, ["Own"]],
  ])("is cancelled, and leaves %s", async (_, goesOn, left) => {
    // The mesh behind the STEP file shows that a cancel ends the whole batch.
    const flow = importFiles([STEP, stl("a")]);
    await kernelIsAsked();
    if (goesOn) state().addFeature(OWN_STEP);
    cancelJob();
    // The kernel has to be ready and finish its work again, as the flow waits until the document
    // has settled.
    kernel.becomeReady();
    await kernel.finishAll();
    await flow;
    expect([stepNames(), meshNames(), interop().report, state().kernelNotice]).toEqual([left, [], null, null]);
    expect(notices).toEqual(["Import cancelled; the document is unchanged."]);
  });

  it("leaves the view to a sketch that was begun meanwhile", async () => {
    const camera: CameraCommand[] = [];
    setCameraCommandSink((command) => camera.push(command));
    const flow = importFiles([STEP]);
    await kernelIsAsked();
    // Set only once the step is committed. The import still succeeds, but must not move the
    // camera.
    setSketchSessionProbe(() => true);
    // Runs even when the test fails, so that no later test finds a sketch open.
    onTestFinished(() => setSketchSessionProbe(() => false));
    await withKernel(flow);
    expect([stepNames(), camera]).toEqual([["Import 1"], []]);
  });
});

it("holds a drawing until it is told where it goes, and then shows it", async () => {
  const camera: CameraCommand[] = [];
  setCameraCommandSink((command) => camera.push(command));
  // The mesh after the drawing is not imported, as the question about the drawing comes first.
  await importFiles([new File([PLATE_DXF], "plate.dxf"), stl("a")]);
  expect([interop().dxfPending?.fileName, meshNames()]).toEqual(["plate.dxf", []]);
  const plane = { kind: "plane", plane: "XZ", offset: 5 } as const;
  await withKernel(confirmDxf({ plane, connect: true, unitScale: 25.4 }));
  expect(state().features).toMatchObject([{ name: "Sketch 1", plane }]);
  // The id is given out during the import, so it has to be read from the document.
  const sketch = { kind: "sketchProfile", featureId: state().features[0]?.id };
  expect(camera).toEqual([{ kind: "fitItems", items: expect.arrayContaining([sketch]) }]);
  // The skipped text is what turns the notice into a report; the scale of 25.4 appears as chosen.
  expect(interop().report?.lines).toEqual([
    expect.stringMatching(/^5 curves and 0 points in "Sketch 1"; .* Units: ×25.4 to mm \(chosen\)\.$/u),
    "Not imported: 1 × TEXT.",
  ]);
});

it.each([
  ["top", 1, 0],
  ["bottom", -1, 40],
])("lays a drawing on the %s of a body as it is, seen from outside", async (_side, up, x) => {
  await importFiles([new File([PLATE_DXF], "plate.dxf")]);
  // Only the direction of the normal differs between the two cases.
  const signature = { surface: "plane", normal: [0, 0, up], centroid: [0, 0, 0], area: 9, adjacentFaces: 4 } as const;
  const plane = { kind: "face", face: { bodyId: "body:case", key: "side", signature } } as const;
  await withKernel(confirmDxf({ plane, connect: true, unitScale: null }));
  const [corner] = state()
    .features.filter(isSketchFeature)
    .flatMap(({ entities }) => entities);
  // The plate's first corner is at x = 0. On the bottom it must come out at x = 40, or the drawing
  // would look mirrored from below.
  expect(corner).toMatchObject({ kind: "point", x, y: 0 });
});

it("asks where a drawing goes only when it can go there", async () => {
  setSketchSessionProbe(() => true);
  onTestFinished(() => setSketchSessionProbe(() => false));
  // Refused before the reading, so there is no question whose answer would be in vain.
  await importFiles([new File([PLATE_DXF], "plate.dxf")]);
  expect([interop().dxfPending, interop().report?.lines]).toEqual([null, ["Finish or cancel the active tool first."]]);
});

/**
 * Also true when no dialog is open, so it says something only after `openDialog`.
 */
const analysed = () => until(() => interop().meshSolid?.analysis.status !== "running");

async function openDialog(): Promise<string> {
  await importFiles([stl("box")]);
  const meshId = state().referenceMeshes[0]?.id ?? "";
  openMeshToSolid(meshId);
  return meshId;
}

describe("Mesh to Solid", () => {
  it("converts with the last options, and hides the mesh", async () => {
    await openDialog();
    // Changes the request while the first analysis may still run; the conversion must use this
    // one. Without a tolerance the step has no `merge`.
    setMeshSolidRequest({ planarTolerance: null });
    await analysed();
    await withKernel(confirmMeshToSolid());
    const [step] = state().features;
    expect([step?.fileName, step?.cylinders, step?.merge]).toEqual(["box", true, undefined]);
    expect([state().referenceMeshes[0]?.hidden, state().selection]).toEqual([
      true,
      [{ kind: "body", bodyId: `body:${step?.id}` }],
    ]);
    // A box has two triangles on each side, so 12 become 6 faces.
    expect(notices.at(-1)).toBe('Converted "box" to a solid: 12 triangles → 6 faces. The mesh is hidden.');
    // One undo must take back the hiding of the mesh along with the step, and one redo must bring
    // back both.
    state().undo();
    expect(state().referenceMeshes[0]?.hidden).toBe(false);
    state().redo();
    expect(state().referenceMeshes[0]?.hidden).toBe(true);
  });

  it("leaves no step, and the mesh in sight, when the kernel fails", async () => {
    // Fails the conversion step alone; the analysis before it goes through.
    failSteps("meshSolid");
    await openDialog();
    await analysed();
    await withKernel(confirmMeshToSolid());
    expect([stepNames(), state().referenceMeshes[0]?.hidden]).toEqual([[], false]);
    expect(interop().report).toMatchObject({ title: '"box" cannot become a solid', lines: ["Broken"] });
  });

  it("follows a mesh that is moved, and closes when it is gone", async () => {
    const meshId = await openDialog();
    await analysed();
    state().moveReferenceMesh(meshId, { dx: 100, dy: 0, dz: 0 });
    await analysed();
    const analysis = interop().meshSolid?.analysis;
    // The box reaches to 30, and 30 + 100 = 130 shows that the analysis was made anew from the
    // moved mesh.
    expect(analysis?.status === "ready" && Math.max(...analysis.prepared.mesh.positions)).toBe(130);
    state().removeReferenceMesh(meshId);
    // Checked without a wait: the dialog must close together with the removal.
    expect(interop().meshSolid).toBeNull();
  });
});
