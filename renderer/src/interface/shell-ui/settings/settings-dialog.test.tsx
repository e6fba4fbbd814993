/*
 * Drives the settings dialog as a user would and checks the stores behind it, then checks the text
 * for single wheel events. The dialog test is one long sequence on shared stores, so its steps
 * depend on their order and on starting from the defaults.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it } from "vitest";

import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { uiStore } from "../ui-store.ts";

import { describeWheelEvent } from "./describe-wheel-event.ts";
import { SettingsDialog } from "./settings-dialog.tsx";

afterEach(cleanup);

async function choose(list: string, option: string): Promise<void> {
  await userEvent.click(screen.getByLabelText(list));
  // The selector keeps to text inside an open list's options, as the same words may stand
  // elsewhere in the dialog.
  await userEvent.click(screen.getByText(option, { selector: "[role=option] *" }));
}

it("writes each change at once, keeps a grid step of another unit, and resets", { timeout: 60_000 }, async () => {
  uiStore.getState().setSettingsOpen(true);
  render(<SettingsDialog />);
  expect(document.activeElement?.textContent).toBe("Done");
  await choose("Display units", "Inches (in)");
  // 5 mm / 25.4 = 0.197 in, which is no preset for inches but is still shown.
  expect(screen.getByLabelText("Grid step").textContent).toBe("0.197 in");
  await choose("Grid step", "0.125 in");
  await userEvent.click(screen.getByLabelText("High quality rendering"));
  expect(screen.getByLabelText("Twist to roll").matches(":disabled")).toBe(true);
  await userEvent.click(screen.getByLabelText("Keep Z up"));
  expect(screen.getByLabelText("Twist to roll").matches(":disabled")).toBe(false);
  // 0.125 in is stored as 3.175 mm. `twistRoll` is still true, because Keep Z up disabled its
  // switch without changing the value.
  const changed = { units: "in", gridStep: 3.175, renderQuality: "standard", keepZUp: false, twistRoll: true };
  expect(preferencesStore.getState()).toMatchObject(changed);
  await userEvent.click(screen.getByText("Reset to defaults"));
  expect(screen.getByLabelText("Grid step").textContent).toBe("5 mm");
  await userEvent.keyboard("{Escape}");
  expect(uiStore.getState().settingsOpen).toBe(false);
});

// The third case rounds to 0 % and so reads "<1"; the last has no `deltaY`, so the text falls back
// to `deltaX`.
it.each([
  [{ deltaY: 100 }, false, "wheel 100 px: zoom out 13 %"],
  [{ deltaY: 3, deltaMode: 1 }, true, "wheel 3 lines: zoom in 11 %"],
  [{ deltaY: -0.256, ctrlKey: true }, false, "Ctrl + wheel -0.26 px: zoom in <1 %"],
  [{ deltaX: 40 }, false, "wheel 40 px: no zoom"],
])("describes the wheel turn %j", (turn, reversed, text) => {
  const still = { deltaX: 0, deltaY: 0, deltaMode: 0, shiftKey: false, ctrlKey: false };
  expect(describeWheelEvent({ ...still, ...turn }, reversed)).toBe(text);
});
