/*
 * Checks which regions are shown and locked in a state, and what fills the tool column.
 */
import { expect, test } from "vitest";

import { regionLocked, regionVisible, toolColumnContent } from "./chrome-regions.ts";
import type { ChromeRegion, UiState, UiStateName } from "./ui-state.ts";

/**
 * The other fields are fixed, since the functions tested read only these two.
 */
const inState = (state: UiStateName, hidden: readonly ChromeRegion[] = []): UiState => ({
  state,
  mode: null,
  hidden: new Set(hidden),
  selectionKinds: new Set(),
  lock: null,
});

// A region needs both: the state must allow it and the user interface must not hide it, as it does
// the dock here.
test.each<[ChromeRegion, UiState, visible: boolean, locked: boolean]>([
  ["card", inState("tool"), true, false],
  ["card", inState("selection"), false, false],
  ["tools", inState("agent"), true, true],
  ["view", inState("agent"), true, false],
  ["dock", inState("mode", ["dock"]), false, false],
  ["app", inState("home"), false, false],
])("shows %s in %j: %s, locked: %s", (region, uiState, visible, locked) => {
  expect([regionVisible(region, uiState), regionLocked(region, uiState)]).toEqual([visible, locked]);
});

// An open group counts only when idle. With a selection just "more" opens one, and an agent's
// state goes back to the roots.
test.each<[UiState, drill: string | null, string]>([
  [inState("idle"), null, "roots"],
  [inState("idle"), "construct", "group"],
  [inState("selection"), "construct", "selection"],
  [inState("selection"), "more", "group"],
  [inState("agent"), "construct", "roots"],
  [inState("tool"), "construct", "tool"],
  [inState("mode", ["tools"]), null, "none"],
  [inState("home"), null, "none"],
])("fills the tool column in %j with %s open: %s", (uiState, drill, content) => {
  expect(toolColumnContent(uiState, drill)).toBe(content);
});
