/*
 * Checks the view actions on real stores by calling an action and reading the state that follows.
 * The section tests place bodies or reference meshes with known bounds, so that the expected
 * offset is the middle of those bounds along the section's axis. The restore test carries a saved
 * view from one store to another and then feeds it broken values. The last test covers the two
 * limits, on opacity and on the list of recent commands.
 */
import { expect, it, test } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";

import type { DocumentState } from "../document-state.ts";
import { createDocumentStore } from "../document-store.ts";
import { savedViewState } from "../saved-view-state.ts";

/** Two bodies, 10 × 20 × 30 each, the second 100 further along every axis. */
function storeWithBodies() {
  const store = createDocumentStore();
  const [first, second] = scriptedResult(
    ["a", "b"].map((id) => ({ id, name: id, kind: "testStep", suppressed: false })),
  ).bodies;
  if (first && second) {
    const bodies = [first, { ...second, min: [100, 100, 100], max: [110, 120, 130] } as const];
    store.setState({ evaluation: { ...EMPTY_EVALUATION, bodies } });
  }
  return store;
}

const plane = { normal: [1, 0, 0], origin: [0, 0, 0], label: "Face" } as const;

// Along Z the two bodies reach from 0 to 130, which gives 65, and along X from 0 to 110, which
// gives 55. The offset is set to 7 first, so a result of 7 shows that choosing the same axis again
// moves nothing.
test.each<[change: string, act: (state: DocumentState) => void, offset: number]>([
  ["is switched on", (state) => state.setSectionEnabled(true), 65],
  ["gets another axis", (state) => state.setSectionAxis("X"), 55],
  ["gets the same axis", (state) => state.setSectionAxis("Z"), 7],
  ["gets a free plane", (state) => state.setSectionPlane(plane), 0],
  ["loses its free plane", (state) => state.setSectionPlane(null), 65],
])("puts the section in the middle of what is shown when it %s", (_, act, offset) => {
  const store = storeWithBodies();
  store.getState().setSectionOffset(7);
  act(store.getState());
  expect(store.getState().viewState.sectionOffset).toBe(offset);
});

it("takes only bodies that are shown for the middle", () => {
  const { getState } = storeWithBodies();
  getState().hideBodies(["body:b"]);
  getState().setSectionAxis("Y");
  // The isolated body is also hidden, so nothing is shown now. Isolation alone leaves the offset
  // at 10; the next change of axis finds no bounds and falls back to 0.
  getState().setIsolatedBodyIds(["body:b"]);
  expect(getState().viewState.sectionOffset).toBe(10);
  getState().setSectionAxis("X");
  expect(getState().viewState.sectionOffset).toBe(0);
});

it("cuts through reference meshes too, but not through hidden ones", () => {
  const { getState, setState } = createDocumentStore();
  const scan: ReferenceMesh = { ...scannedTriangle, max: [10, 10, 10], transform: { dx: 0, dy: 0, dz: 40 } };
  // The first mesh lies between 40 and 50 along Z, hence 45. Counting the hidden one, which ends
  // at 910, would give 475.
  setState({ referenceMeshes: [scan, { ...scan, id: "other", hidden: true, transform: { dx: 0, dy: 0, dz: 900 } }] });
  getState().setSectionEnabled(true);
  expect(getState().viewState.sectionOffset).toBe(45);
});

it("restores a saved view, and nothing that it does not recognise", () => {
  const { getState } = createDocumentStore();
  getState().setSectionAxis("Y");
  getState().setGridStep(2);
  getState().setGridAuto(false);
  getState().togglePanel("history");
  getState().requestCamera("top");
  const saved = savedViewState(getState());
  const other = createDocumentStore();
  other.getState().applyViewState(saved);
  expect(savedViewState(other.getState())).toEqual(saved);

  // Each part has a wrong type or an unknown name, and the view must stay as it was.
  other.getState().applyViewState({ section: { axis: "W", offset: "1" }, grid: null, camera: { preset: "up" } });
  expect(savedViewState(other.getState())).toEqual(saved);
  getState().setGridAuto(true);
  getState().applyViewState({ grid: { step: 3 } });
  expect(getState().viewState).toMatchObject({ gridStep: 3, gridAuto: false });
});

it("keeps the opacity of the x-ray view within its limits, and eight recent commands", () => {
  const { getState } = createDocumentStore();
  const opacities = [2, Number.NaN, 0].map((value) => {
    getState().setXrayOpacity(value);
    return getState().viewState.xrayOpacity;
  });
  expect(opacities).toEqual([0.95, 0.95, 0.05]);
  // Nine different ids push out "a"; the second "d" then moves to the front instead of appearing
  // twice.
  for (const id of [..."abcdefghi", "d"]) getState().pushRecentCommand(id);
  expect(getState().recentCommandIds.join("")).toBe("dihgfecb");
});
