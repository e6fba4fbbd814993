/*
 * Runs registered display commands by their ids against the one document store, then checks the
 * view state, labels, refusals and visible bodies that result. The module is installed once for
 * all the tests, while the document is set up again before each: two box bodies, the default view
 * state and an empty selection. The tests run commands in sequences, so what one command leaves in
 * the store is what the next one starts from.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import { documentStore } from "#store/document/document-store.ts";
import { DEFAULT_VIEW_STATE, type ViewState } from "#store/document/view-state.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { registeredCommand } from "#test/support/program/registered-command.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { displayModule } from "../display-module.ts";
import { closeVisualization } from "../visualization/workspace.ts";

const state = () => documentStore.getState();
const view = (): ViewState => state().viewState;

/**
 * Fetches the state anew for each id. With one state for the whole list, `edit.hide` would not see
 * the selection that `edit.selectAllBodies` has just made.
 */
const run = (...ids: readonly string[]): void => ids.forEach((id) => registeredCommand(id).run(state()));

beforeAll(() => installModules([displayModule]));
// The workspace is closed before the reset because closing can put an earlier display mode back,
// as the last test shows; done afterwards, it could overwrite the default view state.
beforeEach(() => {
  closeVisualization();
  const bodies = ["a", "b"].map((id) => boxBody(id, [0, 0, 0], [10, 10, 10]));
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies }, viewState: DEFAULT_VIEW_STATE, selection: [] });
});

// Edges are visible at the start. `display.shaded` turns them off, and the next two modes have to
// leave them off.
it("switches the edges only with the two shaded modes", () => {
  run("display.shaded", "display.wireframe", "display.visualized");
  expect(view()).toMatchObject({ displayMode: "visualized", edgesVisible: false });
  run("display.shadedEdges");
  expect(
    ["shadedEdges", "shaded"].map((id) => registeredCommand(`display.${id}`).availability(state()).recommended),
  ).toEqual([true, false]);
});

// Each row lays its fields over the defaults. A refused command keeps its label, and an undefined
// reason means that it can run. The grid plane starts at YZ in one row to show the step from the
// last plane back to the first.
it.each<[id: string, Partial<ViewState>, label: string, reason: string | undefined]>([
  ["display.edges", { displayMode: "wireframe" }, "Hide edges", "Wireframe always shows edges."],
  ["display.hiddenEdges", { displayMode: "xray" }, "Show hidden edges", "X-Ray and Wireframe show every edge already."],
  ["display.gridPlane", { gridPlane: "YZ" }, "Grid Plane: YZ (next: XY)", undefined],
  ["display.gridPlane", { gridVisible: false }, "Grid Plane: XY (next: XZ)", "The grid is hidden (Alt+G shows it)."],
  ["modes.sectionOnly", {}, "Section only (2D)", "Turn Section View on first."],
  ["modes.sectionAtFace", {}, "Section at face", "Select one planar face."],
  ["edit.hide", {}, "Hide", "Select a body to hide."],
  ["edit.showAll", {}, "Show all", "Nothing hidden."],
])("says of %s with %j what it does, and why not", (id, fields, label, reason) => {
  documentStore.setState({ viewState: { ...DEFAULT_VIEW_STATE, ...fields } });
  const found = registeredCommand(id);
  expect([found.label, found.availability(state()).reason]).toEqual([label, reason]);
});

// Switching the background on brings the 2D section with it; switching it off leaves the 2D
// section on.
it("shows background edges only with the cut alone", () => {
  run("modes.section", "modes.sectionBackground");
  expect(view()).toMatchObject({ sectionOnly: true, sectionBackground: true });
  run("modes.sectionBackground");
  expect(view()).toMatchObject({ sectionOnly: true, sectionBackground: false });
});

// The selection outlasts hiding and showing, so isolating still gets both bodies. Afterwards the
// list is null, not empty.
it("hides, isolates and shows bodies again", () => {
  run("edit.selectAllBodies", "edit.hide");
  expect(state().hiddenBodyIds).toEqual(["a", "b"]);
  run("edit.showAll", "modes.isolate");
  expect([state().hiddenBodyIds, state().isolatedBodyIds]).toEqual([[], ["a", "b"]]);
  run("modes.isolate");
  expect(state().isolatedBodyIds).toBeNull();
});

// Closing gives zebra back because the workspace itself had changed the mode. X-ray was chosen
// while the workspace was open, so that choice stays.
it("takes a clean picture in the light of the environment, and goes back to the mode of before", () => {
  run("display.zebra", "display.capture");
  expect(view().displayMode).toBe("visualized");
  expect(viewDialogStore.getState()).toMatchObject({
    visualizationOpen: true,
    visualizationTab: "environment",
    captureMode: true,
  });
  closeVisualization();
  expect(view().displayMode).toBe("zebra");
  run("display.visualization", "display.xray");
  closeVisualization();
  expect(view().displayMode).toBe("xray");
});
