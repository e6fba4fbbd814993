/*
 * Runs the shell's commands through the real registry and stores, with a scripted kernel in place
 * of the real one. Each test starts from a document of two evaluated steps, selects something,
 * runs commands by id and reads the outcome from the stores. As the stores outlive a test, the
 * hooks put back the document, folders and preferences. The tables cover refusals, the nearest
 * axis and the sidebar's key.
 */
import { afterEach, beforeAll, beforeEach, expect, it, test } from "vitest";

import type { ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { sendCameraCommand, setCameraPoseSource } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { registeredCommand } from "#test/support/program/registered-command.ts";

import { shellUiCoreModule } from "../core-module.ts";
import { isSidebarToggleKey } from "../sidebar/toggle-sidebar.ts";
import { uiStore } from "../ui-store.ts";
import { viewDialogStore } from "../view-dialogs.ts";

import { nearestAxisDirection } from "./nearest-axis-direction.ts";

/**
 * Only the key and the surface matter to these tests. A plane gets an upward normal, any other
 * surface none; the rest is filler.
 */
const face = (key: string, surface: ResultFace["surface"]): ResultFace => ({
  key,
  aliases: [],
  surface,
  normal: surface === "plane" ? [0, 0, 1] : null,
  centroid: [0, 0, 0],
  area: 1,
  triangleStart: 0,
  triangleCount: 0,
  edgeIndices: [],
  adjacentFaces: 0,
});
const features = ["a", "b"].map((id) => ({ id, name: id, kind: "testStep", suppressed: false }));
const bodyA: SelectionItem = { kind: "body", bodyId: "body:a" };
const top: SelectionItem = { kind: "face", bodyId: "body:a", faceKey: "top" };
const side: SelectionItem = { kind: "face", bodyId: "body:b", faceKey: "side" };

const model = () => documentStore.getState();
const ui = () => uiStore.getState();

/**
 * Looks the command up on each call, so a label that depends on state is read afresh.
 */
const label = (id: string): string => registeredCommand(id).label;
const run = (id: string): void => registeredCommand(id).run(model());

// Once for the whole file, as the modules register their commands for all the tests.
beforeAll(() => installModules([commandsModule, shellUiCoreModule]));
beforeEach(async () => {
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
  const kernel = new ScriptedKernel();
  // Gives every body the same two faces, one flat and one round, so that top and side can be found
  // on either body.
  kernel.evaluateSteps = (steps) => {
    const result = scriptedResult(steps);
    const faces = [face("top", "plane"), face("side", "cylinder")];
    return { ...result, bodies: result.bodies.map((body) => Object.assign(body, { faces })) };
  };
  // The kernel has to be attached before the document is loaded, and its work awaited, or the
  // tests would look at bodies that aren't there yet.
  model().attachKernel(kernel);
  // Passes a copy, so the shared array of features is not handed to the store.
  model().loadDocument([...features]);
  await kernel.finishAll();
});
afterEach(() => {
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
  preferencesStore.getState().resetPreferences();
  model().loadDocument([]);
});

// An undefined reason stands for a command that can run. Looking at a face tolerates a body in the
// selection, whereas renaming demands that the body is alone.
test.each<[id: string, selection: readonly SelectionItem[], reason: string | undefined]>([
  ["view.lookAt", [], "Hover or select one planar face."],
  ["view.lookAt", [top, side], "Hover or select one planar face."],
  ["view.lookAt", [side], "Only planar faces can be viewed face-on."],
  ["view.lookAt", [bodyA, top], undefined],
  ["view.zoomToSelection", [], "Nothing selected."],
  ["view.nearestOrtho", [], "The 3D view is not available."],
  ["edit.renameBody", [bodyA, top], "Select one body to rename."],
  ["edit.renameBody", [bodyA], undefined],
  ["edit.revealInItems", [{ kind: "worldAxis", axis: "X" }], "Select a body, face, edge or sketch."],
  ["edit.bodyColour", [{ kind: "feature", featureId: "a" }], "Select a body (or its faces/edges)."],
])("%s with %j selected: %s", (id, selection, reason) => {
  model().setSelection(selection);
  expect(registeredCommand(id).availability(model()).reason).toBe(reason);
});

it("moves the camera", () => {
  // A fixed pose makes the nearest axis predictable and lets the command run without a 3D view.
  setCameraPoseSource(() => ({ target: [0, 0, 0], distance: 9, yaw: -0.7, pitch: 0.5 }));
  model().setSelection([bodyA, top]);
  // The store is read after each run, as a later command takes the place of the one before it.
  const sent = ["view.iso", "view.lookAt", "view.nearestOrtho"].map((id) => {
    run(id);
    return ui().cameraCommand?.command;
  });
  // The source is not reset by the hooks, so it is taken away here to keep the pose out of later
  // tests.
  setCameraPoseSource(null);
  expect(sent).toEqual([
    { kind: "home" },
    { kind: "lookAtFace", bodyId: "body:a", faceKey: "top" },
    { kind: "direction", direction: [1, 0, 0] },
  ]);
  // A preset view arrives as a request in the document's view state, not as a camera command in
  // the UI store.
  run("view.front");
  expect(model().viewState.cameraRequest?.preset).toBe("front");
  sendCameraCommand({ kind: "fitAll" });
  expect(ui().cameraCommand?.command).toEqual({ kind: "fitAll" });
});

// The second vector has equal sizes on Y and Z: the earlier axis wins and keeps its sign, which
// gives [0, -1, 0].
test.each([
  [
    [0.6, -0.6, 0.5],
    [1, 0, 0],
  ],
  [
    [0.1, -0.9, 0.9],
    [0, -1, 0],
  ],
] as const)("takes %j for the axis %j", (vector, axis) => expect(nearestAxisDirection(vector)).toEqual(axis));

it("finds, names and files what is selected in the Items panel", () => {
  // Hidden first, so that the check below proves that making a folder opens the panel.
  model().setPanelVisible("items", false);
  // Three selected things but only two bodies: the face and body of body:a share one key, so the
  // folder receives two entries.
  model().setSelection([top, bodyA, side]);
  run("edit.newFolder");
  const { folders, parent } = itemsStore.getState();
  const id = folders[0]?.id;
  expect([parent, model().panels.items]).toEqual([{ "body:body:a": id, "body:body:b": id }, true]);
  run("edit.revealInItems");
  run("edit.bodyColour");
  // Renaming needs a single body, so the selection is narrowed after the colour dialog has taken
  // both.
  model().setSelection([bodyA]);
  run("edit.renameBody");
  expect([ui().revealRequest?.key, ui().renameRequest?.key, viewDialogStore.getState().colourDialogBodyIds]).toEqual([
    "body:body:a",
    "body:body:a",
    ["body:a", "body:b"],
  ]);
  // With body:b hidden, inverting shows it again and hides body:a.
  model().hideBodies(["body:b"]);
  run("edit.invertVisibility");
  expect(model().hiddenBodyIds).toEqual(["body:a"]);
});

it("names what switches by what it does next", () => {
  // Starts at the last mode, so the first step also tests the return to the beginning.
  preferencesStore.getState().setPreference("projection", "perspective");
  expect(label("view.projection")).toBe("Next projection (Orthographic)");
  run("view.projection");
  expect([ui().notice?.text, label("view.projection")]).toEqual([
    "Projection: Orthographic",
    "Next projection (Adaptive)",
  ]);
  expect(
    ["orthographic", "adaptive"].map((id) => registeredCommand(`view.projection.${id}`).checked?.(model())),
  ).toEqual([true, false]);
  // The label is read after the run, so it already offers the opposite action.
  run("view.projectSidebar");
  expect([label("view.projectSidebar"), preferencesStore.getState().projectSidebar]).toEqual([
    "Hide project sidebar",
    true,
  ]);
});

// Either the physical Backslash key or the character "|" is enough, together with Ctrl or Meta.
// Alt, or neither of those two, rules the press out.
test.each([
  [{ ctrlKey: true, code: "Backslash", key: "#" }, true],
  [{ metaKey: true, code: "Minus", key: "|" }, true],
  [{ ctrlKey: true, code: "Backslash", key: "\\", altKey: true }, false],
  [{ code: "Backslash", key: "|" }, false],
])("takes %j with Shift for the sidebar's key: %s", (press, isMeant) => {
  // Each row overrides only the keys it names; Shift is held in all of them.
  const plain = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: true };
  expect(isSidebarToggleKey({ ...plain, ...press })).toBe(isMeant);
});
