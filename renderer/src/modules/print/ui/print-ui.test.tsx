/*
 * Tests the overlay, the panel and the STL dialog against the real stores, with a scripted kernel
 * in place of the real one. One genuine analysis of two boxes is made up front, and the tests swap
 * in findings of their own where they need a known list. The stores are shared by all tests, so
 * the state they build on is set again before each one.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { getHost } from "#interface/host/get-host.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setNotifier } from "#store/notices.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { analyzePrintability } from "../analysis/analyze.ts";
import type { PrintFinding } from "../analysis/print-finding.ts";
import { defaultPrintSettings } from "../settings/print-settings.ts";
import { printStore, setStlDialogOpen } from "../store/print-store.ts";

import { printOverlay } from "./overlay/print-overlay.ts";
import { PrintabilityPanel } from "./panel/printability-panel.tsx";
import { StlExportDialog } from "./stl-dialog.tsx";

vi.setConfig({ testTimeout: 120_000 });

const kernel = new ScriptedKernel();
documentStore.getState().attachKernel(kernel);

/**
 * The block ends at x = 10 and the sheet runs from 10.1 to 10.5: a gap of 0.1 mm beside a wall of
 * 0.4 mm.
 */
const block = boxBody("block", [0, 0, 0], [10, 20, 30]);
const sheet = boxBody("sheet", [10.1, 0, 0], [10.5, 20, 30]);
const bodies = [block, sheet];
const evaluation = { ...EMPTY_EVALUATION, bodies };
const report = analyzePrintability(bodies, defaultPrintSettings);
/**
 * A clearance finding between the two boxes. Its message equals its id, so a test can look for it
 * on the page by that text.
 */
const gap = (id: string): PrintFinding => ({
  id,
  kind: "clearance",
  severity: "warning",
  bodyId: "block",
  bodyName: "block",
  otherBodyId: "sheet",
  faceKeys: [],
  segment: [
    [10, 0, 0],
    [10.1, 0, 0],
  ],
  message: id,
});

// Pending kernel work is finished first, so that it can't land in the state set here. The report
// is paired with the very same evaluation object, which makes it count as up to date.
beforeEach(async () => {
  await kernel.finishAll();
  documentStore.setState({ evaluation, selection: [] });
  printStore.setState({ enabled: true, status: "done", report, reportEvaluation: evaluation, ignored: [] });
});
afterEach(cleanup);

it("colours only the bodies that are shown as they were analysed, and computes nothing for a frame", () => {
  printStore.setState({ report: { ...report, findings: [gap("gap")] } });
  const hiddenBodyIds: string[] = [];
  // Copies the list of bodies at each call, as a fresh frame might, so a cached result can't
  // depend on the identity of that list.
  const drawn = (shown = bodies) =>
    printOverlay.batches({ bodies: [...shown], transforms: null, hiddenBodyIds, isolatedBodyIds: null });
  // Picks the batches drawn without a depth test, which are the marks that show through the
  // bodies. Not every batch has that property, hence the check for it.
  const marks = (shown = bodies) => drawn(shown).last.filter((batch) => "depthTest" in batch && !batch.depthTest);
  // The same object must come back, not merely an equal one: that proves nothing was computed
  // again.
  expect(drawn()).toBe(drawn());
  // Both sides of the sheet, two triangles each.
  expect(drawn().surface).toMatchObject([{ positions: { length: 4 * 9 } }]);
  expect(marks()).toHaveLength(1);
  // The sheet gets a new mesh object with equal content. That alone makes it differ from the
  // analysed body, so its colouring goes, and so does the mark of the gap, which has the sheet as
  // its other side.
  const posed = [block, { ...sheet, mesh: { ...sheet.mesh } }];
  expect([drawn(posed).surface, marks(posed)]).toEqual([[], []]);
  printStore.setState({ ignored: ["gap"] });
  expect(marks()).toEqual([]);
});

it("lists findings by the page, and hides and restores them", async () => {
  // Ignoring one of the 62 findings leaves 61, of which the page shows 60, so that the button
  // offers exactly one more.
  printStore.setState({ report: { ...report, findings: Array.from({ length: 62 }, (_, at) => gap(`gap ${at}`)) } });
  render(<PrintabilityPanel />);
  await userEvent.click(screen.getByLabelText("Ignore here: gap 0"));
  expect(screen.queryByText("gap 0")).toBeNull();
  await userEvent.click(screen.getByText("Show 1 more"));
  screen.getByText("gap 61");
  // Every finding here is of the same kind, so hiding the kind empties the list, and any of the
  // buttons would do.
  await userEvent.click(screen.getAllByLabelText("Don’t show Clearance below minimum findings")[0] ?? document.body);
  screen.getByText("All findings hidden");
  await userEvent.click(screen.getByText("Show again"));
  screen.getByText("gap 1");
  // The original report has none of the made-up findings, so the ignored id remains but is counted
  // as not present.
  act(() => printStore.setState({ report }));
  screen.getByText("1 ignored in this document (1 not present now)");
  await userEvent.click(screen.getByText("Restore all"));
  expect(printStore.getState().ignored).toEqual([]);
});

it("tells that imported meshes aren't checked, and calls nothing flawless that it hasn't looked at", () => {
  documentStore.setState({ referenceMeshes: [scannedTriangle] });
  // No bodies and no findings: the report is empty because nothing was looked at, not because all
  // is well. Once the mesh is gone, the same report may say "No issues".
  printStore.setState({ report: { ...report, bodies: [], findings: [] } });
  render(<PrintabilityPanel />);
  screen.getByText(`“${scannedTriangle.name}” isn’t checked: it is an imported mesh, not a solid.`);
  expect(screen.queryByText("No issues")).toBeNull();
  act(() => documentStore.setState({ referenceMeshes: [] }));
  screen.getByText("No issues");
});

it("ignores one finding at a double click, not also the one that moves up", () => {
  printStore.setState({ report: { ...report, findings: [gap("first"), gap("second")] } });
  render(<PrintabilityPanel />);
  // The detail of a click event is its count within a series, so 1 and 2 imitate a double click
  // whose second half hits the row that moved up.
  fireEvent.click(screen.getByLabelText("Ignore here: first"), { detail: 1 });
  fireEvent.click(screen.getByLabelText("Ignore here: second"), { detail: 2 });
  expect(printStore.getState().ignored).toEqual(["first"]);
});

it("counts what an STL export would write, and tells how many files were saved", async () => {
  const notice = vi.fn();
  setNotifier(notice);
  const save = vi.spyOn(getHost().files, "exportBinary").mockResolvedValue({ path: "/file" });
  // Only the sheet is selected before the dialog opens, so the first count covers one box: six
  // faces of two triangles. A binary STL takes 84 bytes plus 50 for each triangle, here 684 bytes,
  // shown as 1 KB.
  documentStore.setState({ selection: [{ kind: "body", bodyId: "sheet" }] });
  setStlDialogOpen(true);
  render(<StlExportDialog />);
  await screen.findByText("12 triangles · ≈1 KB", {}, { timeout: 60_000 });
  // The focus starts on the export button, and must later stay on the scope field when a new count
  // arrives.
  await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByRole("button", { name: "Export" })));
  const scope = screen.getByRole("combobox", { name: "Bodies to export" });
  await userEvent.click(scope);
  await userEvent.click(screen.getByRole("option", { name: "Each body as its own file" }));
  await screen.findByText("24 triangles · ≈1 KB in 2 files", {}, { timeout: 60_000 });
  expect(document.activeElement).toBe(scope);
  await userEvent.click(screen.getByRole("button", { name: "Export" }));
  // The dialog closes itself once the export is through, so the calls are counted only after that:
  // one save for each file, but a single notice for both.
  await vi.waitUntil(() => !printStore.getState().stlDialogOpen, 60_000);
  expect(save).toHaveBeenCalledTimes(2);
  expect(notice).toHaveBeenCalledExactlyOnceWith("2 STL files exported.", "info");
});
