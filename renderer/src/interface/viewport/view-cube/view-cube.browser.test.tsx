/*
 * Drives the cube in a real browser with pointer and keyboard. `showCube` renders it with
 * callbacks that write into one list, so a test can check what was called and in which order.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";

import { DEFAULT_CAMERA, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { applyStandardView } from "#foundation/viewing/camera/standard-views.ts";

import "../../theme.css";
import { ViewCube } from "./view-cube.tsx";

afterEach(cleanup);

/**
 * The list that is returned goes on filling after the render. Directions are cut down to their
 * signs, so the corner (0.577, −0.577, 0.577) is told as "1,-1,1".
 */
function showCube(pose: CameraPose, keepZUp = true): string[] {
  const told: string[] = [];
  const tell = (what: string) => (): void => void told.push(what);
  render(
    <ViewCube
      pose={pose}
      keepZUp={keepZUp}
      projection="orthographic"
      onEnter={() => {}}
      onView={(view) => told.push(view)}
      onDirection={(direction) => told.push(direction.map(Math.sign).join())}
      onOrbit={(dx, dy) => told.push(`orbit ${dx} ${dy}`)}
      onHome={tell("home")}
      onFit={tell("fit")}
      onRoll={(degrees) => told.push(`roll ${degrees}`)}
      onProjection={(mode) => told.push(mode)}
      onSaveView={tell("save")}
    />,
  );
  return told;
}

const cell = (name: string): HTMLElement => screen.getByRole("button", { name });
const front = applyStandardView("front", DEFAULT_CAMERA);

it("leads to the view of the cell that is clicked, and turns when it is dragged", async () => {
  const told = showCube(front);
  await userEvent.click(cell("Front Top Right corner view"));
  await userEvent.click(cell("Front Left edge view"));
  // `splice(0)` also empties the list, so that the drag below is judged by its own entries.
  expect(told.splice(0)).toEqual(["1,-1,1", "-1,-1,0"]);

  const centre = cell("Front view");
  // Starts and ends on the same button, 10 px apart. That is beyond the 4 px of a drag, so the
  // release must not choose the front view.
  await userEvent.dragAndDrop(centre, centre, { sourcePosition: { x: 10, y: 10 }, targetPosition: { x: 20, y: 10 } });
  expect(told.length).toBeGreaterThan(0);
  expect(told.every((entry) => entry.startsWith("orbit "))).toBe(true);
});

it("can be used with the keyboard", async () => {
  const told = showCube(front);
  await userEvent.tab();
  expect(document.activeElement).toBe(cell("Front view"));
  // The centre is cell 4 of the front face. ArrowUp leads to 1, ArrowLeft to 0, and the second
  // ArrowLeft stays at 0, the top left corner.
  await userEvent.keyboard("{Enter}{ArrowUp}{ArrowLeft}{ArrowLeft}{Enter}");
  expect(told).toEqual(["front", "-1,-1,1"]);
});

// With the horizon kept level, the turns depend on what `rollPlanView` answers for the pose; a
// corner view has none, as no face is looked at straight.
it.each<[string, CameraPose, keepZUp: boolean, turns: number]>([
  ["from the front with a level horizon", front, true, 0],
  ["from the front", front, false, 2],
  ["from the top", applyStandardView("top", DEFAULT_CAMERA), true, 2],
  ["from a corner", DEFAULT_CAMERA, false, 0],
])("offers quarter turns where they make sense: %s", (_name, pose, keepZUp, turns) => {
  showCube(pose, keepZUp);
  expect(screen.queryAllByRole("button", { name: /Rotate view/u })).toHaveLength(turns);
});

/**
 * The press handlers ignore buttons other than the main one, so opening the menu chooses no cell.
 */
const openMenu = async (): Promise<void> => userEvent.click(cell("Front view"), { button: "right" });

it("has a menu that closes by Escape or a press elsewhere", async () => {
  const told = showCube(front);
  await openMenu();
  await userEvent.keyboard("{Escape}");
  expect(screen.queryByRole("menu")).toBeNull();
  await openMenu();
  // One step down from the first item reaches "Zoom to fit".
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(told).toEqual(["fit"]);
  await openMenu();
  await userEvent.click(document.body, { position: { x: 5, y: 5 } });
  // The menu may close a little after the press, so the check is repeated until it holds.
  await vi.waitFor(() => expect(screen.queryByRole("menu")).toBeNull());
});
