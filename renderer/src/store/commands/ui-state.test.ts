/*
 * Tables of situations against the outcome expected of the classifier and of the visibility rule
 * for commands. Rows give just what differs from the idle base, and the last spread wins. The
 * second table sends its situations through the classifier before it asks about the command, so it
 * also fails when a state is named wrongly.
 */
import { expect, test } from "vitest";

import { classifyUiState, commandVisibleInState, type CommandWhen, type UiSituation } from "./ui-state.ts";

/**
 * The mode hides the dock here although no mode is active, so the idle row also proves that this
 * list counts in the mode state alone.
 */
const idle: UiSituation = {
  homeOpen: false,
  mode: null,
  modeHides: ["dock"],
  modeIsWorkspace: false,
  toolActive: false,
  selectionCount: 0,
  selectionKinds: [],
  projectSidebar: true,
  agentLock: null,
};
const selected = { selectionCount: 2, selectionKinds: ["face", "edge"] } as const;
/**
 * Everything applies at once. Rows switch the strongest causes off again: without home the agent's
 * lock wins, and without home and lock the mode does.
 */
const all = { ...selected, toolActive: true, mode: "print", agentLock: "external", homeOpen: true } as const;

test.each<[string, Partial<UiSituation>, object]>([
  ["idle", {}, { hidden: [], mode: null, lock: null }],
  ["selection", { ...selected, projectSidebar: false }, { hidden: ["project"] }],
  ["tool", { ...selected, toolActive: true }, { hidden: [] }],
  ["mode", { ...all, agentLock: null, homeOpen: false }, { hidden: ["dock", "project"], mode: "print", lock: null }],
  ["mode", { mode: "print", modeIsWorkspace: true }, { hidden: ["dock"] }],
  ["agent", { ...all, homeOpen: false }, { hidden: [], mode: null, lock: "external" }],
  ["agent", { agentLock: "assistant" }, { hidden: ["status"], lock: "assistant" }],
  ["home", all, { hidden: [], mode: null, lock: null }],
])("is %s with %j", (state, situation, expected) => {
  const uiState = classifyUiState({ ...idle, ...situation });
  // The set is spread into an array, so insertion order counts: what the mode hides comes first,
  // then "project". Fields that a row leaves out are not compared.
  expect({ ...uiState, hidden: [...uiState.hidden] }).toMatchObject({ state, ...expected });
});

// A missing condition holds even at home, an empty one does not. Under an agent's lock the state
// counts as idle. Faces with edges fail a command for faces, while no selection at all passes it.
test.each<[CommandWhen | undefined, Partial<UiSituation>, boolean]>([
  [undefined, { homeOpen: true }, true],
  [{}, { homeOpen: true }, false],
  [{ states: ["idle"] }, { agentLock: "assistant" }, true],
  [{ states: ["selection"] }, {}, false],
  [{ modes: ["print"] }, { mode: "print" }, true],
  [{ modes: ["print"] }, { mode: "motion" }, false],
  [{ modes: ["print"] }, {}, false],
  [{ selectionKinds: ["face"] }, selected, false],
  [{ selectionKinds: ["face", "edge", "body"] }, selected, true],
  [{ selectionKinds: ["face"] }, {}, true],
])("offers a command with %j in %j: %s", (when, situation, expected) => {
  expect(commandVisibleInState(when, classifyUiState({ ...idle, ...situation }))).toBe(expected);
});
