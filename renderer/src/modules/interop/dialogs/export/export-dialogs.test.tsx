/*
 * Drives the export dialogs as a user would, from opening one to the file that the host is asked
 * to save. The kernel's STEP export, the host's save and the notices are mocked, while the stores
 * are the real ones and shared by all tests, so they are set back before each. A test then selects
 * something, opens a dialog, makes its choices and checks file names, contents and notices. The
 * order inside a test counts, because settings carry over from one dialog to the next.
 */
import { act, cleanup, render, screen, waitFor } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { readZipDirectory } from "#foundation/basics/bytes/zip/read-zip.ts";
import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { getHost } from "#interface/host/get-host.ts";
import { documentStore } from "#store/document/document-store.ts";
import { registerFileExporter, type FileExporter } from "#store/exports/file-exporters.ts";
import { setNotifier } from "#store/notices.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { circles, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { choose, list, press } from "#test/support/program/rendered-form.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { exportStore, showExportDialog, type ExportDialogKind } from "../../exports/export-store.ts";
import { setInteropKernel } from "../../interop-kernel.ts";

import { ExportDialogs } from "./export-dialogs.tsx";

const kernel = new ScriptedKernel();
const exportStep = vi.spyOn(kernel, "exportStep");
const save = vi.spyOn(getHost().files, "exportBinary");
const notice = vi.fn();
/**
 * Taken before a test can change a setting, so that each test starts from the same ones.
 */
const firstSettings = exportStore.getState();

const robot = {
  id: "robot.urdf",
  module: "test",
  label: "URDF",
  options: [
    { key: "mesh", label: "Meshes", initial: "stl", choices: ["stl", "glb"].map((value) => ({ value, label: value })) },
  ],
  // The one body that is hidden before each test leaves the exporter available; a second one makes
  // it unavailable.
  unavailableReason: () => (documentStore.getState().hiddenBodyIds.length > 1 ? "Nothing to describe." : null),
  run: vi.fn(async () => ({
    bytes: Uint8Array.of(1),
    fileName: "arm.zip",
    extension: "zip",
    mediaType: "application/zip",
    notes: ["a", "b"],
  })),
} satisfies FileExporter;
// A second exporter with the same id throws, so this is done once for the file and not before each
// test.
registerFileExporter(robot);
registerBodyTransformSource({
  kind: "explode",
  module: "test",
  provide(request) {
    // A request without progress counts as fully open: 500 * 1 lifts by 500, and a progress of 0.5
    // by 250. Other kinds of request lift by 0.
    const height = 500 * (request.kind === "explode" ? (request.progress ?? 1) : 0);
    // Only the lid moves. The matrix is stored column by column, so its fifteenth number is the
    // shift along z.
    return { transforms: new Map([["lid", [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, height, 1]]]) };
  },
});

documentStore.getState().attachKernel(kernel);

beforeEach(async () => {
  documentStore.getState().loadDocument([sketchStep("rim", circles([0, 0, 5])), sketchStep("empty", { points: {} })]);
  // The kernel has to be done before the bodies are put in below, or its result could replace
  // them.
  await kernel.finishAll();
  // Forgets the calls that loading caused, so that a test sees only its own.
  vi.clearAllMocks();
  setInteropKernel(kernel);
  setNotifier(notice);
  save.mockResolvedValue({ path: "/file" });
  exportStep.mockResolvedValue(Uint8Array.of(1));
  exportStore.setState(firstSettings);
  // Box and lid share the name `Case` on purpose, to make their file names clash.
  const bodies = ["box", "lid", "pin"].map((id) =>
    boxBody(id, [0, 0, 0], [10, 20, 30], { name: id === "pin" ? "Pin" : "Case" }),
  );
  documentStore.setState({
    projectName: "A/B: C",
    evaluation: { ...EMPTY_EVALUATION, bodies },
    hiddenBodyIds: ["pin"],
    assemblyDocument: {
      ...EMPTY_ASSEMBLY_DOCUMENT,
      explodeViews: [{ id: "open", name: "Open", steps: [explodeStepOf("pin")] }],
    },
  });
  render(<ExportDialogs />);
});
afterEach(cleanup);

const open = (dialog: ExportDialogKind, ...selection: SelectionItem[]): void =>
  act(() => {
    // The selection comes first because the scope that a dialog opens with depends on it.
    documentStore.setState({ selection });
    showExportDialog(dialog);
  });
const rows = () => screen.getAllByRole("combobox").map((row) => row.getAttribute("aria-label"));
const tick = (name: RegExp) => userEvent.click(screen.getByRole("checkbox", { name }));

/** Answers the names of the files that the user was asked about. */
async function exported(): Promise<string[]> {
  // Earlier saves are forgotten, so the answer holds only the files of this press.
  save.mockClear();
  await press("Export");
  // A series asks for several files in turn, so the names are complete only when nothing is busy
  // any more.
  await waitFor(() => expect(document.querySelector("[aria-busy]")).toBeNull());
  return save.mock.calls.map(([, name]) => name);
}
const lastFile = (): Uint8Array => save.mock.lastCall?.[0] ?? new Uint8Array();
const lastText = (): string => new TextDecoder().decode(lastFile());

it("takes what is selected, and remembers the settings but not that", async () => {
  open("step", { kind: "body", bodyId: "pin" });
  await choose("STEP length unit", "Inches (in)");
  expect(await exported()).toEqual(["Pin.step"]);
  expect(exportStep.mock.lastCall?.slice(1, 3)).toMatchObject([["pin"], { unit: "in", assembly: { name: "A/B: C" } }]);
  expect([screen.queryByRole("dialog"), notice.mock.lastCall]).toEqual([null, ["STEP exported.", "info"]]);

  // With nothing selected the scope goes back to all bodies, while the unit chosen before is still
  // there.
  open("step");
  expect([list("Bodies to export").textContent, list("STEP length unit").textContent]).toEqual([
    "All bodies",
    "Inches (in)",
  ]);
  await choose("Bodies to export", "Visible bodies only");
  await choose("STEP structure", "Each body as its own file, in one ZIP");
  expect(await exported()).toEqual(["A_B_ C.zip"]);
  // Both visible bodies are named `Case`, so the second gets a number; the hidden pin is left out.
  // The comparison leaves upper and lower case open.
  expect([...readZipDirectory(lastFile()).keys()].join().toLowerCase()).toBe("case.step,case (2).step");
  expect(notice.mock.lastCall?.[0]).toBe("2 STEP files exported.");
});

it("warns that the outline of a face lacks what fails, such as holes, but not of a sketch", async () => {
  const { evaluation } = documentStore.getState();
  // The failing step is neither the box nor the sketch that is drawn, so the warning can't come
  // from the source itself.
  act(() => documentStore.setState({ evaluation: { ...evaluation, errors: { empty: "Too wide" } } }));
  open("drawing", { kind: "face", bodyId: "box", faceKey: "+z" });
  await exported();
  open("drawing", { kind: "feature", featureId: "rim" });
  await exported();
  expect(notice.mock.calls).toEqual([
    [expect.stringMatching(/^DXF exported\. It lacks what fails in the History:/u), "warning"],
    ["DXF exported.", "info"],
  ]);
});

it("stays open after a failure or a cancelled save, and ends a series at the first that is cancelled", async () => {
  open("step");
  await choose("STEP structure", "Each body as its own file");
  // Fails once only, so the next press gets its file again.
  exportStep.mockRejectedValueOnce(new Error("It fails"));
  expect([await exported(), screen.getByRole("alert").textContent]).toEqual([[], "It fails"]);
  // After a failure the focus returns to the button, from where the export can be tried again.
  await waitFor(() => expect(document.activeElement?.textContent).toBe("Export"));
  save.mockResolvedValue(null);
  // Null stands for a save that the user cancelled: the second file of the series is not asked
  // about, and neither an error nor a notice appears.
  expect([await exported(), screen.queryByRole("alert"), notice.mock.calls]).toEqual([["Case.step"], null, []]);
  save.mockResolvedValueOnce({ path: "/first" });
  // The first file is saved and the second cancelled, so the notice speaks of a single export.
  expect([await exported(), notice.mock.lastCall?.[0]]).toEqual([["Case.step", "Case (2).step"], "STEP exported."]);
});

it.each([
  { what: "given up waiting", leave: () => press("Cancel"), told: [] },
  {
    what: "opened another project",
    leave: () => act(async () => void documentStore.getState().loadDocument([])),
    told: [["The export was stopped: another project was opened.", "warning"]],
  },
])("asks for no file once the user has $what", async ({ leave, told }) => {
  let finish: ((file: Uint8Array) => void) | undefined;
  // Keeps the kernel's export pending until `finish` is called, which leaves time to go away in
  // the middle of it.
  exportStep.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  open("step");
  await press("Export");
  await waitFor(() => expect(exportStep).toHaveBeenCalled());
  await leave();
  expect(screen.queryByRole("dialog")).toBeNull();
  // Another dialog is open when the late file arrives. It must stay open, and no save may be asked
  // for on behalf of the one that was left.
  open("model");
  await act(async () => finish?.(Uint8Array.of(1)));
  expect([save.mock.calls, screen.getByRole("heading").textContent]).toEqual([[], "Export Model"]);
  expect(notice.mock.calls).toEqual(told);
});

it("offers what fits the drawing and its format", async () => {
  // A body is no source for a drawing, so the face selected after it is taken.
  open("drawing", { kind: "body", bodyId: "box" }, { kind: "face", bodyId: "pin", faceKey: "+x" });
  expect([screen.queryByText('Face of "Pin"') !== null, screen.queryByRole("checkbox")]).toEqual([true, null]);
  // The face is a rectangle, which gives four lines.
  expect([await exported(), lastText().match(/^LINE/gmu)?.length]).toEqual([["Pin face.dxf"], 4]);

  open("drawing", { kind: "feature", featureId: "empty" });
  await choose("Drawing format", "PDF");
  // PDF leaves neither a version nor a unit to choose.
  expect(rows()).toEqual(["Drawing format"]);
  expect([await exported(), screen.getByRole("alert").textContent]).toEqual([[], "There is no geometry to export."]);
  open("drawing");
  expect(screen.getByRole("button", { name: "Export" })).toHaveProperty("disabled", true);
  open("drawing", { kind: "sketchProfile", featureId: "rim" });
  // A selected profile leads to its sketch. The format is still PDF, although the export it was
  // chosen for had failed.
  expect([await exported(), notice.mock.lastCall?.[0]]).toEqual([["Sketch rim.pdf"], "PDF exported."]);
});

it("lets no setting act that it doesn't offer", async () => {
  open("model");
  await tick(/ZIP/u);
  await choose("Model format", "GLB (glTF 2.0)");
  await choose("Arrangement", "Exploded: Open");
  await tick(/Animate/u);
  // ZIP was ticked before GLB was chosen, which doesn't offer it, so the file must come out as a
  // plain GLB.
  expect([await exported(), lastText().includes('"animations"')]).toEqual([["A_B_ C.glb"], true]);

  open("model");
  await choose("Model format", "3MF");
  // The first tick was remembered, so this one takes it away again and the 3MF is saved without a
  // ZIP.
  await tick(/ZIP/u);
  // The 500 is the lift of the lid: the exploded arrangement chosen for the GLB also acts here,
  // where it is offered.
  expect([await exported(), lastText().includes(' 5 10 500"')]).toEqual([["A_B_ C.3mf"], true]);

  open("model");
  await choose("Model format", "OBJ");
  expect(rows()).not.toContain("Arrangement");
  // The top of the lifted lid would lie at 30 + 500 = 530. Its absence shows that the remembered
  // arrangement doesn't act on an OBJ.
  expect([await exported(), lastText().includes(" 530\n")]).toEqual([["A_B_ C.obj"], false]);
  expect(notice.mock.lastCall?.[0]).toBe("OBJ exported.");
});

it("runs the exporters of other modules, while they can", async () => {
  expect(() => registerFileExporter({ ...robot })).toThrow('File exporter "robot.urdf" is registered twice');
  open("model", { kind: "body", bodyId: "pin" });
  await choose("Model format", "URDF");
  // The dialog opened with the pin selected, but this exporter doesn't offer that scope, so the
  // row falls back to all bodies.
  expect([rows(), list("Bodies to export").textContent]).toEqual([
    ["Model format", "Bodies to export", "Mesh resolution", "Meshes"],
    "All bodies",
  ]);
  await choose("Meshes", "glb");
  // Two hidden bodies make the exporter unavailable while its dialog is open, and showing them
  // again brings it back.
  act(() => documentStore.setState({ hiddenBodyIds: ["box", "lid"] }));
  expect(screen.queryByText("Nothing to describe.")).not.toBeNull();
  expect(screen.getByRole("button", { name: "Export" })).toHaveProperty("disabled", true);
  act(() => documentStore.setState({ hiddenBodyIds: [] }));
  expect([await exported(), notice.mock.lastCall?.[0]]).toEqual([
    ["arm.zip"],
    "URDF exported (2 notes in the package).",
  ]);
  // Of the scope the exporter learns only whether hidden bodies are left out; all bodies therefore
  // means false.
  const request = { resolution: "current", visibleOnly: false, options: { mesh: "glb" } };
  expect(robot.run).toHaveBeenCalledWith(request, expect.any(AbortSignal));
});
