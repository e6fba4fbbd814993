/*
 * Checks how a model reaches a slicer: by download, through the desktop bridge, or by slicing with
 * OrcaSlicer. The tests put a model into the real document store, replace the bridge on a stubbed
 * `window`, and read the results from the slicer stores. Most care goes to timing: edits still
 * being computed, two calls at once, and a model or project that changes during a slice.
 */
import { afterEach, expect, it, onTestFinished, vi } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { browserHost } from "#interface/host/browser-host.ts";
import type { OrcaAccess, SlicersBridge } from "#interface/host/slicer-bridge.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setNotifier } from "#store/notices.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { openInSlicer } from "./hand-off.ts";
import { followDocument, isSliceStale, sliceStore } from "./slice-store.ts";
import { slicersStore } from "./slicers-store.ts";

/**
 * Makes a new evaluation object at each call, even for the same name, which the staleness check
 * below relies on.
 */
const modelOf = (name: string) => ({ ...EMPTY_EVALUATION, bodies: [boxBody(name, [0, 0, 0], [1, 2, 3], { name })] });

/** The kernel is still at work on the latest edit. */
function showOutdatedModel(): void {
  documentStore.setState({
    projectName: "A/B",
    evaluation: modelOf("Outdated"),
    // The latest model appears only once this has been awaited. Code that reads the evaluation too
    // early hands over "Outdated".
    async whenSettled() {
      await Promise.resolve();
      documentStore.setState({ evaluation: modelOf("Latest") });
    },
  });
}

/**
 * A higher generation stands for another project; the model itself stays.
 */
const openAnother = (): void =>
  documentStore.setState(({ documentGeneration }) => ({ documentGeneration: documentGeneration + 1 }));

// Only globals are reset. The stores keep their state between tests, so each test sets what it
// depends on or builds on what is there.
afterEach(() => void vi.unstubAllGlobals());

it("downloads the model where no slicer can be started", async () => {
  const download = vi.spyOn(browserHost.files, "exportBinary").mockResolvedValue({ path: null });
  // With no bodies the call must stop before the download.
  documentStore.setState({ evaluation: EMPTY_EVALUATION, whenSettled: async () => {} });
  expect(await openInSlicer(null)).toEqual({ ok: false, message: "There is nothing to print yet." });
  showOutdatedModel();
  expect(await openInSlicer(null)).toMatchObject({ ok: true });
  // One name proves that the empty model wasn't downloaded. The slash in "A/B" can't stay in a
  // file name and becomes "_".
  expect(download.mock.calls.map(([, name]) => name)).toEqual(["A_B.3mf"]);
});

it("hands over the model after the latest edit, once at a time, also after a failure", async () => {
  // The first call fails and later ones succeed, which shows that a failure doesn't leave the
  // store locked.
  const open = vi.fn<SlicersBridge["open"]>().mockRejectedValueOnce(new Error("Full."));
  open.mockResolvedValue({ ok: true, path: "/a.3mf", slicer: "Cura" });
  vi.stubGlobal("window", { korvath: { slicers: { open, list: async () => ({ slicers: [], defaultId: "user:1" }) } } });
  showOutdatedModel();
  // Two calls at once must lead to a single hand-over, as the single entry expected below shows.
  await Promise.all([slicersStore.getState().open(), slicersStore.getState().open()]);
  expect(slicersStore.getState().message).toEqual({ text: "Full.", tone: "warning" });
  expect(open.mock.calls.map(([id, bytes]) => [id, new TextDecoder().decode(bytes)])).toEqual([
    ["user:1", expect.stringContaining('name="Latest"')],
  ]);
  await slicersStore.getState().open();
  expect(slicersStore.getState().message).toEqual({ text: "Opened in Cura.", tone: "info" });
});

it("keeps the last slice through a failure, and knows when the model has changed since", async () => {
  const slice = vi.fn<OrcaAccess["slice"]>();
  vi.stubGlobal("window", { korvath: { slicers: { orca: { slice } } } });
  sliceStore.getState().setChoice({ printer: "A1", process: "Fine", filament: "PLA" });
  const summary = Object({ printSeconds: 60, filamentGrams: 1, filamentType: null });
  slice.mockResolvedValueOnce({ ok: true, sliceId: "first", slicedName: "A_B", summary, ms: 1 });
  showOutdatedModel();
  await sliceStore.getState().slice();
  const { last } = sliceStore.getState();
  // The slice waited for the latest model, so what was sliced is what the store now holds.
  expect([last?.sliceId, isSliceStale(last, documentStore.getState())]).toEqual(["first", false]);

  // The log is 405 characters long. The expected error has the 400 x's without "early", so only
  // the end of a log is shown.
  slice.mockResolvedValueOnce({ ok: false, error: "Crashed.", log: `early${"x".repeat(400)}` });
  await sliceStore.getState().slice();
  expect(sliceStore.getState()).toMatchObject({ last, slicing: false, error: `Crashed.\n${"x".repeat(400)}` });
  // The second attempt awaited whenSettled again, which stored a new evaluation. The kept slice is
  // out of date by that, though the body looks the same.
  expect(isSliceStale(last, documentStore.getState())).toBe(true);
});

it("says which steps are missing in the slice, though they were mended meanwhile", async () => {
  const notice = vi.fn();
  setNotifier(notice);
  onTestFinished(() => setNotifier(null));
  const slice = vi.fn<OrcaAccess["slice"]>();
  vi.stubGlobal("window", { korvath: { slicers: { orca: { slice } } } });
  sliceStore.getState().setChoice({ printer: "A1", process: "Fine", filament: "PLA" });
  const summary = Object({ printSeconds: 60, filamentGrams: null, filamentType: null });
  // Replaces the model while the slice is running, so at the time of the notice the store no
  // longer has the error.
  slice.mockImplementation(async () => {
    documentStore.setState({ evaluation: modelOf("Mended") });
    return { ok: true, sliceId: "a", slicedName: "Box", summary, ms: 1 };
  });
  documentStore.setState({
    features: [{ id: "s", name: "Shell 1", kind: "testStep", suppressed: false }],
    evaluation: { ...modelOf("Box"), errors: { s: "Too thick" } },
    // Takes the place of the earlier test's whenSettled, which would overwrite this evaluation
    // with "Latest".
    whenSettled: async () => {},
  });
  await sliceStore.getState().slice();
  await sliceStore.getState().slice();
  // The first notice goes by the model that was sliced, and finds the name "Shell 1" through the
  // step's id "s". The second run slices the mended model. 60 seconds read "1 m", and null grams
  // leave the filament out.
  expect(notice.mock.calls).toEqual([
    ['Sliced: 1 m. It lacks what fails in the History: "Shell 1".', "warning"],
    ["Sliced: 1 m", "info"],
  ]);
});

it("shows nothing that was sliced of another project", async () => {
  const slice = vi.fn<OrcaAccess["slice"]>();
  const stopSlicing = vi.fn<SlicersBridge["stopSlicing"]>();
  vi.stubGlobal("window", { korvath: { slicers: { stopSlicing, orca: { slice } } } });
  const summary = Object({ printSeconds: 60, filamentGrams: 1, filamentType: null });
  // followDocument returns its own stop function, which ends the watching after this test.
  onTestFinished(followDocument());
  sliceStore.getState().setChoice({ printer: "A1", process: "Fine", filament: "PLA" });

  slice.mockResolvedValue({ ok: true, sliceId: "first", slicedName: "A_B", summary, ms: 1 });
  await sliceStore.getState().slice();
  expect(sliceStore.getState()).toMatchObject({ cardOpen: true, last: { sliceId: "first" } });
  openAnother();
  expect(sliceStore.getState()).toMatchObject({ cardOpen: false, last: null });
  // No slice was running when the project changed, so there was nothing to stop.
  expect(stopSlicing).not.toHaveBeenCalled();

  // Changes the project before the answer arrives. The late result must be dropped although it is
  // ok.
  slice.mockImplementationOnce(async () => {
    openAnother();
    return { ok: true, sliceId: "late", slicedName: "A_B", summary, ms: 1 };
  });
  await sliceStore.getState().slice();
  expect(sliceStore.getState()).toMatchObject({ cardOpen: false, last: null, slicing: false });
  // The one call comes from the change during the slice.
  expect(stopSlicing).toHaveBeenCalledOnce();
});
