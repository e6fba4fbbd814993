/*
 * Drives the window's key handling with real DOM events against the shared stores, together with
 * the command search and the shortcut editor. A small set of test commands writes its labels to
 * one list, which also receives notices, so the order in that list shows what ran and what was
 * refused. Time is faked, because a second letter counts only within 300 ms and Ctrl must be held
 * for 700 ms. Stores, overrides and probes outlive a test, so they are set back before each one.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { tabStopsIn } from "#interface/kit/focus.ts";
import { registerCommands } from "#store/commands/command-registry.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import { applyShortcutOverrides } from "#store/commands/shortcuts.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { setNotifier } from "#store/notices.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";

import { CommandSearchDialog } from "../search/command-search-dialog.tsx";
import { ShortcutEditor } from "../shortcuts/shortcut-editor.tsx";
import { uiStore } from "../ui-store.ts";

import { bindGlobalKeys } from "./global-keys.ts";

registerDocumentModel();
registerBoxTool();
let told: string[] = [];
/**
 * By default a command is enabled and records its label when run; the fields given replace these
 * parts.
 */
const command = (label: string, shortcut: string, fields: Partial<Command> = {}): Command => ({
  id: label,
  label,
  shortcut,
  group: "tools",
  availability: () => ENABLED,
  run: () => void told.push(label),
  ...fields,
});
const BODY = [{ kind: "body", bodyId: "b" }] as const;
// Line and Loft share L on purpose: their scopes differ, so the sketch probe decides which of them
// runs.
registerCommands(
  1,
  [
    command("Extrude", "E", { run: (state) => state.setSelection(BODY) }),
    command("Fillet", "F", { availability: () => ({ enabled: false, reason: "No edges." }) }),
    command("Undo", "Ctrl+Z", { availability: () => ({ enabled: false, reason: "Nothing to undo." }) }),
    command("Line", "L", { shortcutScope: "sketch" }),
    command("Loft", "L", { shortcutScope: "model" }),
    command("Top", "Ctrl+4"),
    command("Delete", "Del"),
    command("Open", "Ctrl+O", { group: "file" }),
  ],
  "test",
);

/**
 * A leading ^ stands for Ctrl held down and is cut off the key name, so "^o" is sent as "o" with
 * ctrlKey set.
 */
const pressOn = (target: Element, ...keys: readonly string[]): void => {
  for (const key of keys) fireEvent.keyDown(target, { key: key.replace("^", ""), ctrlKey: key.startsWith("^") });
};
const press = (...keys: readonly string[]): void => pressOn(document.body, ...keys);
/**
 * Timers may change stores that React components follow, hence the act around them.
 */
const wait = (ms: number): void => void act(() => vi.advanceTimersByTime(ms));

let unbind: () => void;
beforeEach(() => {
  vi.useFakeTimers();
  // Key presses carry their time.
  vi.spyOn(Event.prototype, "timeStamp", "get").mockImplementation(() => Date.now());
  told = [];
  setNotifier((text) => told.push(text));
  setSketchSessionProbe(() => false);
  preferencesStore.getState().resetPreferences();
  applyShortcutOverrides({});
  uiStore.setState({ homeOpen: false, commandSearch: null, shortcutOverlay: false });
  documentStore.setState({ selection: [], recentCommandIds: [] });
  unbind = bindGlobalKeys();
});
afterEach(() => {
  // Unbinding comes before the return to real timers, because it flushes a pending letter whose
  // timer belongs to the fake clock.
  unbind();
  cleanup();
  vi.useRealTimers();
});

it("runs a key's command by its scope, on Home only those for files, and none from a text field or under a dialog", () => {
  press("l", "Backspace");
  setSketchSessionProbe(() => true);
  press("l");
  uiStore.setState({ homeOpen: true });
  press("Delete", "^o");
  uiStore.setState({ homeOpen: false });
  pressOn(render(<input aria-label="field" />).getByRole("textbox"), "Delete", "^o");
  pressOn(render(<input type="checkbox" />).getByRole("checkbox"), "^o");
  render(<div role="dialog" aria-modal aria-label="Question" />);
  press("Delete");
  // The entries come from L and Backspace in the model, L in a sketch, Ctrl+O on Home and Ctrl+O
  // on the checkbox. Delete on Home, both keys in the text field and Delete under the dialog add
  // nothing.
  expect(told).toEqual(["Loft", "Delete", "Line", "Open", "Open"]);
});

it("finds shortcuts on keyboards of other alphabets, and digits where these take Shift", () => {
  const keys = [
    { key: "д", code: "KeyL" },
    { key: "щ", code: "KeyO", ctrlKey: true },
    { key: "'", code: "Digit4", ctrlKey: true },
    { key: "o", code: "KeyR", ctrlKey: true },
    { key: "{", code: "Digit4", ctrlKey: true, altKey: true },
  ];
  for (const key of keys) fireEvent.keyDown(document.body, key);
  // Five presses give four commands. A Latin letter wins over the key's position, so "o" on KeyR
  // is still Open, while a character typed with Ctrl and Alt together runs nothing.
  expect(told).toEqual(["Loft", "Open", "Top", "Open"]);
});

it.each(["a", "z", "y"])("keeps Ctrl+%s from the text of the page and of fields without the focus", (key) => {
  const targets = [document.body, render(<input />).getByRole("textbox")];
  // fireEvent answers false when the default was prevented: the page loses the browser's own
  // action, the text field keeps it.
  expect(targets.map((target) => fireEvent.keyDown(target, { key, ctrlKey: true }))).toEqual([false, true]);
});

it("takes a hotkey back when the next letter goes on to name a command", () => {
  press("e");
  expect(documentStore.getState().selection).toEqual(BODY);
  // The x comes within the time limit and "ex" begins Extrude, so the selection that E has made is
  // reverted before the search opens.
  press("x");
  expect(uiStore.getState().commandSearch).toEqual({ query: "ex" });
  // Fillet is disabled, so F leaves a held notice. The i turns both letters into a query and drops
  // that notice, which is why nothing has been told even 400 ms later.
  press("f", "i");
  wait(400);
  expect(uiStore.getState().commandSearch).toEqual({ query: "fi" });
  expect([told, documentStore.getState().selection, documentStore.getState().recentCommandIds]).toEqual([[], [], []]);
});

it("lets a hotkey stand when the next letter is late or names nothing", () => {
  // Only of a letter is it told why it does nothing.
  press("^z", "f", "e");
  // One millisecond past the limit: the timer has fired at 300, which puts Extrude among the
  // recent commands, and x now counts as a key of its own that opens an empty search.
  wait(301);
  press("x");
  // Ctrl+Z is refused silently. The notice for F comes out as soon as E follows, since "fe" begins
  // no command.
  expect([told, uiStore.getState().commandSearch]).toEqual([["Fillet: No edges."], { query: "" }]);
  expect(documentStore.getState()).toMatchObject({ selection: BODY, recentCommandIds: ["Extrude"] });
});

it("searches by the first letter while hotkeys are off; Escape clears the search, then closes it, then the selection", () => {
  preferencesStore.getState().setPreference("singleKeyHotkeys", false);
  documentStore.setState({ selection: BODY });
  render(<CommandSearchDialog />);
  press("f");
  // Enter runs nothing here. The first Escape empties the field and the second closes the dialog,
  // and neither may reach the selection behind it.
  pressOn(screen.getByRole("combobox"), "Enter", "Escape", "Escape");
  expect([told, screen.queryByRole("dialog"), documentStore.getState().selection]).toEqual([[], null, BODY]);
  press("l");
  pressOn(screen.getByRole("combobox"), "ArrowDown", "Enter");
  press("Escape");
  expect([told, documentStore.getState().selection]).toEqual([["Loft"], []]);
});

it("keeps the step that Done has made when Escape follows, however long the kernel tries it", () => {
  const state = documentStore.getState();
  state.attachKernel(new ScriptedKernel());
  state.loadDocument([{ id: "base", name: "Base", kind: "testStep", suppressed: false }]);
  state.beginFeatureTool(boxDraft({ size: 1, targetBodyId: "body:base" }));
  state.setSelection([{ kind: "feature", featureId: "base" }]);
  // Enter commits the tool. If the kernel is still trying the step when Escape comes, the tool is
  // left without being cancelled and the key passes on, so one press also clears the selection.
  press("Enter");
  wait(3000);
  press("Escape");
  expect(documentStore.getState()).toMatchObject({ features: { length: 2 }, activeTool: null, selection: [] });
});

const shownAfter = (...keys: readonly string[]): boolean => {
  press(...keys);
  // Exactly the hold time, so the timer fires at the end of this wait.
  wait(700);
  const isShown = uiStore.getState().shortcutOverlay;
  // Letting go closes the overlay again, otherwise the next call would start with it open.
  fireEvent.keyUp(document.body, { key: "Control" });
  return isShown;
};

it("shows the shortcuts while Ctrl is held alone", () => {
  expect([shownAfter("^Control"), shownAfter("^Control", "^o")]).toEqual([true, false]);
});

it("drops overrides that clash, and follows those that make room", () => {
  // The answer lists the overrides that were not taken: two commands wanting the same key both
  // lose it, as do an id that isn't registered and a key that can't be assigned.
  expect(applyShortcutOverrides({ Loft: "Q", Delete: "Q", Gone: "", Open: "Tab" })).toEqual([
    "Loft",
    "Delete",
    "Gone",
    "Open",
  ]);
  // Overrides are judged together: Delete may have E because the same call takes it from Extrude.
  expect(applyShortcutOverrides({ Delete: "E", Extrude: "" })).toEqual([]);
  press("e");
  expect(told).toEqual(["Delete"]);
});

it("records a key that is free, and says why not of the others", () => {
  render(<ShortcutEditor />);
  const refusalOf = (key: string) => {
    press(key);
    return screen.queryByRole("alert")?.textContent;
  };
  fireEvent.click(screen.getByRole("button", { name: /^Shortcut for Delete/u }));
  // Ctrl alone is no complete shortcut, so the earlier refusal stays in view. Ctrl+D is free, is
  // recorded and clears the alert.
  expect(["Tab", "l", "^Control", "^d"].map(refusalOf)).toEqual([
    "Tab is used by the app itself.",
    'L is already used by "Line".',
    'L is already used by "Line".',
    undefined,
  ]);
  fireEvent.click(screen.getByRole("button", { name: /^Shortcut for Open/u }));
  // Del can go to Open because Delete has just moved to Ctrl+D, and for the same reason Delete
  // can't be reset afterwards.
  press("Delete");
  // Its own key is taken now.
  fireEvent.click(screen.getAllByRole("button", { name: "Reset" })[0] ?? document.body);
  expect(screen.getByRole("alert").textContent).toBe('Del is already used by "Open".');
  // Nothing has run: while a key is being recorded, presses don't reach the commands.
  expect([told, preferencesStore.getState().shortcuts]).toEqual([[], { Delete: "Ctrl+D", Open: "Del" }]);
});

it("tells keys apart that only put an accent on the next letter", () => {
  const { unmount } = render(<ShortcutEditor />);
  for (const [label, code] of [
    ["Open", "Quote"],
    ["Delete", "BracketLeft"],
  ]) {
    fireEvent.click(screen.getByRole("button", { name: new RegExp(`^Shortcut for ${label}`, "u") }));
    fireEvent.keyDown(document.body, { key: "Dead", code });
  }
  unmount();
  applyShortcutOverrides(preferencesStore.getState().shortcuts);
  // Both events have the same key, "Dead", so only the code can tell them apart. They are sent in
  // the reverse order of recording to show that each finds its own command.
  for (const code of ["BracketLeft", "Quote"]) fireEvent.keyDown(document.body, { key: "Dead", code });
  expect(told).toEqual(["Delete", "Open"]);
});

const stops = () => tabStopsIn(screen.getByRole("list"));
const keyOf = (label: string) => screen.getByRole("button", { name: new RegExp(`^Shortcut for ${label}`, "u") });

it("lists the shortcuts as one Tab stop, in which the arrows reach every button", () => {
  render(<ShortcutEditor />);
  expect(stops()).toEqual([keyOf("Extrude")]);
  act(() => keyOf("Extrude").focus());
  // The keys end on a button in the row of Delete, and its click changes the stored shortcut of
  // that command alone.
  for (const key of ["End", "ArrowUp", "ArrowLeft"]) pressOn(document.activeElement ?? document.body, key);
  fireEvent.click(document.activeElement ?? document.body);
  expect(preferencesStore.getState().shortcuts).toEqual({ Delete: "" });
  // Focus and the Tab stop are on the same button after the click, so keyboard use can go on from
  // there.
  expect([document.activeElement, ...stops()]).toEqual([keyOf("Delete"), keyOf("Delete")]);
  fireEvent.change(screen.getByLabelText("Find a command"), { target: { value: "loft" } });
  // The filter removes the row that held the Tab stop, and the stop must move to one that is left.
  expect(stops()).toEqual([keyOf("Loft")]);
});

it("stops recording once the user types elsewhere", () => {
  render(<ShortcutEditor />);
  act(() => keyOf("Loft").focus());
  fireEvent.click(keyOf("Loft"));
  const search = screen.getByLabelText("Find a command");
  // Moving the focus is what ends the recording, so the b that follows isn't stored for Loft.
  act(() => search.focus());
  pressOn(search, "b");
  expect(preferencesStore.getState().shortcuts).toEqual({});
});
