/*
 * These tests drive the UI store through its public actions: saving, renaming, deleting and
 * restoring views, reading stored views, and numbering notices. The camera is replaced by a source
 * that returns a fixed pose, while the section goes through the real document store. Both stores
 * live as long as the module, so what one test leaves in them reaches the next unless it is reset.
 */
import { afterEach, beforeEach, expect, it } from "vitest";

import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { setCameraPoseSource } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";

import { uiStore } from "./ui-store.ts";
import { parseSavedViews } from "./view-state/saved-views.ts";

const pose: CameraPose = { target: [1, 2, 3], distance: 50, yaw: 1, pitch: 0.5, fov: 0 };
const ui = () => uiStore.getState();
const names = () => ui().savedViews.map(({ name }) => name);

beforeEach(() => setCameraPoseSource(() => pose));
// The notice is not reset here, which is why the notice test clears it before it counts.
afterEach(() => {
  setCameraPoseSource(null);
  ui().setSavedViews([]);
  documentStore.getState().setSectionEnabled(false);
});

it("saves views under free names until there are eight", () => {
  ui().setSavedViews(["View 1", "View 2", "View 4"].map((name) => ({ name, pose })));
  expect([ui().saveCurrentView(), ui().saveCurrentView("  Top left ")]).toEqual([true, true]);
  // A blank name changes nothing, so the first view is still "View 1".
  ui().renameView(0, "  ");
  ui().renameView(1, " Back ");
  ui().deleteView(2);
  // The unnamed save became "View 5" although 3 was free, and index 2 was "View 4" when it was
  // deleted.
  expect(names()).toEqual(["View 1", "Back", "View 5", "Top left"]);
  // Four views plus these four make eight, so the next save is refused.
  for (let more = 0; more < 4; more += 1) ui().saveCurrentView();
  expect([ui().saveCurrentView(), names().length]).toEqual([false, 8]);
  expect(ui().notice?.text).toBe("Up to 8 views can be saved.");
  ui().setSavedViews([]);
  setCameraPoseSource(null);
  expect(ui().saveCurrentView()).toBe(false);
});

it("comes back to a saved view with the section that it had", () => {
  const document = documentStore.getState();
  document.setSectionEnabled(true);
  document.setSectionPlane({ normal: [0, 0, 1], origin: [0, 0, 4], label: "Face" });
  ui().saveCurrentView();
  ui().setSavedViews([...ui().savedViews, { name: "Plain", pose }]);
  document.setSectionAxis("X");
  document.setSectionEnabled(false);

  ui().restoreView(1);
  expect(documentStore.getState().viewState.sectionEnabled).toBe(false);
  // "Plain" has no section but did send a pose, so counting starts after it.
  const nonce = ui().cameraCommand?.nonce ?? 0;
  ui().restoreView(0);
  // There is no view at index 7, so this sends nothing and the nonce rises by one in all.
  ui().restoreView(7);
  expect(documentStore.getState().viewState).toMatchObject({ sectionEnabled: true, sectionPlane: { label: "Face" } });
  expect(ui().cameraCommand).toEqual({ command: { kind: "pose", pose }, nonce: nonce + 1 });
});

it("reads what is good of saved views", () => {
  const section = { enabled: true, axis: "X", offset: 2, flipped: false, sectionOnly: "yes" };
  const view = { name: "A", pose: { ...pose, roll: "none" }, section };
  const read = parseSavedViews([
    null,
    { name: 3, pose },
    { name: "No distance", pose: { ...pose, distance: 0 } },
    { name: "Flat", pose: { ...pose, target: [0, 0] } },
    { ...view, section: { ...section, axis: "W" } },
    { ...view, section: { ...section, plane: { normal: [0, 0, 1] } } },
    ...Array.from({ length: 9 }, () => view),
  ]);
  // Four of the fifteen entries are dropped, and the eleven left are cut to eight.
  expect(read).toHaveLength(8);
  // A bad axis or plane costs a view its section, not its place in the list.
  expect([read[0], read[1]]).toEqual([
    { name: "A", pose },
    { name: "A", pose },
  ]);
  expect(read[2]).toEqual({ name: "A", pose, section: { ...section, plane: null, sectionOnly: false } });
  // An object that only looks like an array is not read as one.
  expect(parseSavedViews({ length: 1, 0: view })).toEqual([]);
});

it("makes every notice a new one, also with the same text", () => {
  ui().clearNotice();
  ui().notify("Saved");
  ui().notify("Saved", "warning");
  // Clearing set the notice to null, so the two calls were numbered 1 and 2.
  expect(ui().notice).toEqual({ text: "Saved", tone: "warning", nonce: 2 });
});
