/*
 * Drives the command registry, the rules that listCommand puts around a command, shortcuts, pick
 * sessions and suggestions through a document store. Each test gets a new store and an empty log.
 * The test commands and the notifier both write to that log, so it shows what ran, what was
 * refused and in which order. The registry and the pick plans outlive a test: commands registered
 * in one are still listed in the next, so the test that compares the whole list has to come before
 * those that register more.
 */
import { afterEach, beforeAll, beforeEach, expect, it, test } from "vitest";

import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { createDocumentStore, type DocumentStore } from "#store/document/document-store.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { acquireLease, releaseLease, runAsLeaseHolder } from "#store/edit-lease.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { registerPickPlan } from "#store/picking/pick-plans.ts";
import { acceptPick, removePick } from "#store/picking/pick-session.ts";
import { acceptBody, acceptOtherBody } from "#store/picking/pick-tests.ts";
import { selectedOfKind } from "#store/tools/selected-references.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { registeredCommand } from "#test/support/program/registered-command.ts";

import { commandList, commandShortcut, onCommandsChanged, registerCommands } from "./command-registry.ts";
import { ENABLED, type Availability, type Command } from "./command.ts";
import { contextualCommands } from "./contextual-commands.ts";
import { listCommand } from "./listed-command.ts";
import { applyShortcutOverrides, commandForKey, currentKeyFor } from "./shortcuts.ts";

const body = (bodyId: string): SelectionItem => ({ kind: "body", bodyId });

let store: DocumentStore;
let log: string[] = [];
/**
 * Read anew on each call, since a state taken before an action does not show what the action
 * changed.
 */
const state = (): DocumentState => store.getState();

const command = (id: string, fields: Partial<Command> = {}): Command => ({
  id,
  label: id,
  group: "tools",
  availability: () => ENABLED,
  // Logs the bodies of the state that it is handed, not of the store, so the log proves which
  // selection a command was run on.
  run(current) {
    const bodies = selectedOfKind(current, "body").map(({ bodyId }) => bodyId);
    log.push(`${id} with ${bodies.join()}`);
  },
  ...fields,
});
/** Only available for so many selected items. */
const needs =
  (count: number, offer: Availability = ENABLED) =>
  ({ selection }: DocumentState): Availability =>
    selection.length === count ? offer : { enabled: false, reason: `Select ${count} bodies.` };

/** Other tests may have registered modules as well. */
const own = (commands: readonly Command[]): readonly string[] =>
  commands.map(({ id }) => id).filter((id) => id.startsWith("test."));

// Pick plans and commands are tied by id. "test.show" has no plan, and its group makes it a
// command that only changes the view.
beforeAll(() => {
  installModules([commandsModule]);
  const bodies = { min: 1, max: Infinity, accept: acceptBody };
  for (const id of ["test.join", "test.never"]) {
    registerPickPlan(id, { label: "Join", steps: [{ role: "Bodies", prompt: "Click bodies.", ...bodies }] });
  }
  // With at most one target, the second click already counts as a tool; acceptOtherBody(0) ties
  // the tools to the picks of step 0.
  const target = { role: "Target", prompt: "Click a body.", ...bodies, max: 1 };
  const tools = { role: "Tools", prompt: "Click bodies.", ...bodies, accept: acceptOtherBody(0) };
  registerPickPlan("test.cut", { label: "Cut", steps: [target, tools] });
  registerCommands(
    1e6,
    [
      command("test.join", { availability: needs(2) }),
      command("test.cut", { availability: needs(2), adaptive: false }),
      command("test.never", { availability: needs(Infinity) }),
      command("test.show", { group: "view", shortcut: "F9" }),
    ],
    "test",
  );
});

beforeEach(() => {
  log = [];
  setNotifier((text, tone) => void log.push(`${tone}: ${text}`));
  store = createDocumentStore();
  // A command that lacks picks is offered only after kernelUnavailable has found nothing to object
  // to.
  store.getState().attachKernel(new ScriptedKernel());
});
// Both are set outside the store, so a new store does not reset them. A probe left at true would
// stop commands from offering to collect picks.
afterEach(() => {
  setNotifier(null);
  setSketchSessionProbe(() => false);
});

it("keeps one list in the order of the groups, and refuses a group with a known command", () => {
  let changes = 0;
  const stop = onCommandsChanged(() => (changes += 1));
  let label = "Old name";
  const renamed: Command = {
    ...command("test.late", { shortcut: "L" }),
    // listCommand copies property descriptors, so the getter survives and the label stays live.
    // Copying the value would freeze "Old name".
    get label() {
      return label;
    },
  };
  registerCommands(2e6, [renamed, command("test.last")], "late");
  // Registered after "late" but with a lower order number, so it must be listed before it; within
  // the same number, the earlier group stays first.
  registerCommands(1e6, [command("test.middle")], "middle");
  stop();
  // "test.new" stands before the duplicate and still must not get into the list: a group is taken
  // whole or not at all.
  expect(() => registerCommands(1, [command("test.new"), command("test.last")], "third")).toThrow(
    'Command "test.last" is registered twice (late, third)',
  );
  expect(own(commandList)).toEqual([
    "test.join",
    "test.cut",
    "test.never",
    "test.show",
    "test.middle",
    "test.late",
    "test.last",
  ]);
  expect(changes).toBe(2);

  label = "New name";
  const late = registeredCommand("test.late");
  // Changes only the listed copy. commandShortcut still answers "L", the key that the command was
  // registered with.
  late.shortcut = "Ctrl+L";
  expect([late.label, registeredCommand("test.late").shortcut, commandShortcut("test.late")]).toEqual([
    "New name",
    "Ctrl+L",
    "L",
  ]);
});

it("blocks what changes the document while another writer holds it", () => {
  const lease = acquireLease({ holder: "assistant", label: "Assistant" });
  const reason = "The assistant is working on the model. Stop it to edit.";
  const join = registeredCommand("test.join");
  state().setSelection([body("a"), body("b")]);
  expect([join.availability(state()), registeredCommand("test.show").availability(state())]).toEqual([
    { enabled: false, reason },
    ENABLED,
  ]);
  // The same call succeeds for the holder of the lease, so the block depends on who is asking and
  // not on the command alone.
  expect(runAsLeaseHolder(() => join.availability(state()))).toEqual(ENABLED);
  // Run while blocked, it only warns; the run after the release is the one that reaches the log as
  // a command.
  join.run(state());
  releaseLease(lease?.id ?? "");
  join.run(state());
  expect(log).toEqual([`warning: ${reason}`, "test.join with a,b"]);
});

it("collects what a command lacks, then runs it on what was picked", () => {
  const join = registeredCommand("test.join");
  state().setSelection([body("a")]);
  // One body is too few for the command itself but fits the first step of its plan, hence the
  // offer at the priority for picking.
  expect(join.availability(state())).toEqual({ enabled: true, priority: 20 });
  join.run(state());
  expect(state()).toMatchObject({ activeTool: { kind: "pick", picks: [[body("a")]] }, selection: [] });
  // While a tool is active no picking is offered, so the command's own answer stands, and the
  // selection is now empty.
  expect(join.availability(state()).enabled).toBe(false);
  state().updatePickSession((session) => acceptPick(session, body("b"), state()));
  state().commit();
  expect(log).toEqual(["test.join with a,b"]);
  expect(state()).toMatchObject({ activeTool: null, selection: [body("a"), body("b")] });
});

it("starts the next tool while the step that the last one made is still selected", () => {
  // The selected feature is left out when the selection is held against the plan, so the session
  // starts with no picks instead of being refused.
  state().setSelection([{ kind: "feature", featureId: "feature-loft-1" }]);
  expect(registeredCommand("test.join").availability(state()).enabled).toBe(true);
  registeredCommand("test.join").run(state());
  expect(state().activeTool).toMatchObject({ kind: "pick", picks: [[]] });
});

it("takes Ctrl+Y for Redo until a command has that key", () => {
  // Redo is registered with Ctrl+Shift+Z, so this key reaches it only as a second choice, which
  // gives way to an override.
  expect(commandForKey("Ctrl+Y", "sketch")?.id).toBe("edit.redo");
  applyShortcutOverrides({ "test.join": "Ctrl+Y" });
  expect(commandForKey("Ctrl+Y", "sketch")?.id).toBe("test.join");
  // Overrides are not part of the store and would reach into the tests that follow.
  applyShortcutOverrides({});
});

it("tells the key that the user has put in the place of a command's own", () => {
  // currentKeyFor is asked with the registered key and follows the override of the command that
  // owns it. The last round puts back F9, so "test.show" ends with its own key.
  const keys = ["Ctrl+9", "", "F9"].map((key) => {
    applyShortcutOverrides({ "test.show": key });
    return currentKeyFor("F9");
  });
  expect(keys).toEqual(["Ctrl+9", "", "F9"]);
});

it("runs a boolean on each body once when a tool has become the target", () => {
  registeredCommand("test.cut").run(state());
  const click = (...ids: readonly string[]): void => {
    for (const id of ids) state().updatePickSession((session) => acceptPick(session, body(id), state()));
  };
  click("a", "b");
  // Takes away target "a" while "b" stays a tool. The next click makes "b" the target as well, so
  // it is picked twice, and finishing must merge the two into one.
  state().updatePickSession((session) => removePick(session, 0, 0));
  click("b", "c");
  state().commit();
  expect(log).toEqual(["test.cut with b,c"]);
});

it("goes on picking while something is missing, and says why a command can't start after all", () => {
  registeredCommand("test.never").run(state());
  // Nothing is picked yet and the step wants at least one body, so the session stays open and
  // shows the prompt as its problem.
  state().commit();
  expect(state().activeTool).toMatchObject({ kind: "pick", problem: "Click bodies." });
  state().updatePickSession((session) => acceptPick(session, body("a"), state()));
  state().commit();
  // One pick satisfies the plan but never the command, which wants Infinity bodies. The session
  // has ended by then, so the reason comes as a warning and the pick stays selected.
  expect(log).toEqual(["warning: Select Infinity bodies."]);
  expect(state()).toMatchObject({ activeTool: null, selection: [body("a")] });
});

it("waits for the kernel before it collects anything, unless the command can do without it", () => {
  const availability = needs(1);
  // Nothing is selected, so needs(1) refuses and the offer to pick decides. The ids matter:
  // listCommand exempts "transform.moveRotate" from the wait for the kernel.
  const offers = (["loading", "error"] as const).map((kernelStatus) =>
    ["tools.extrude", "transform.moveRotate"].map((id) =>
      listCommand(command(id, { availability })).availability({ ...state(), kernelStatus }),
    ),
  );
  expect(offers).toEqual([
    [
      { enabled: false, reason: "The CAD kernel is still loading." },
      { enabled: true, priority: 20 },
    ],
    [
      { enabled: false, reason: "The CAD kernel failed to load." },
      { enabled: true, priority: 20 },
    ],
  ]);
});

// The last two cases differ only in the open sketch: with one, a running tool no longer holds back
// Redo.
test.each([
  ["edit.undo", { canUndo: true, canRedo: false }, false, false, undefined],
  ["edit.undo", { canUndo: false, canRedo: true }, false, false, "Nothing to undo."],
  ["edit.redo", { canUndo: true, canRedo: false }, false, false, "Nothing to redo."],
  [
    "edit.redo",
    { canUndo: false, canRedo: true },
    true,
    false,
    "Finish or cancel the running tool first (Enter or Esc).",
  ],
  ["edit.redo", { canUndo: false, canRedo: true }, true, true, undefined],
])("%s with %j, a tool: %s, an open sketch: %s", (id, history, hasTool, hasSketch, reason) => {
  setSketchSessionProbe(() => hasSketch);
  const activeTool = hasTool ? ({ kind: "test.tool", phase: "preview" } as const) : null;
  const undone: string[] = [];
  const situation: DocumentState = {
    ...state(),
    history,
    activeTool,
    // Stand in for the store's own methods, so that the test sees which one was called without
    // needing a real history.
    undo: () => void undone.push("edit.undo"),
    redo: () => void undone.push("edit.redo"),
  };
  expect(registeredCommand(id).availability(situation).reason).toBe(reason);
  registeredCommand(id).run(situation);
  // A refused command must also do nothing when it is run regardless of its availability.
  expect(undone).toEqual(reason === undefined ? [id] : []);
});

it("suggests commands for which the selection makes a difference, the best first", () => {
  registerCommands(
    3e6,
    [
      command("test.second", { availability: needs(2, { enabled: true, priority: 1 }) }),
      command("test.first", { availability: needs(2, { enabled: true, priority: 5 }) }),
      command("test.recommended", { availability: needs(2, { enabled: true, recommended: true }) }),
      command("test.quiet", { availability: needs(2), adaptive: false }),
      command("test.raised", {
        // Enabled with and without a selection, but its priority goes from 0 to 2, and that
        // difference alone gets it suggested.
        availability: ({ selection }) => ({ enabled: true, priority: selection.length }),
      }),
    ],
    "suggestions",
  );
  state().setSelection([body("a"), body("b")]);
  // "test.join" is here because its offer changes from picking at priority 20 to running at 0.
  // "test.never" offers picking at 20 either way and is left out.
  expect(own(contextualCommands(state()))).toEqual([
    "test.recommended",
    "test.first",
    "test.raised",
    "test.second",
    "test.join",
  ]);
  state().clearSelection();
  // Without a selection there is nothing to compare with, so even "test.show" is offered; other
  // enabled commands may stand among these.
  expect(own(contextualCommands(state()))).toEqual(expect.arrayContaining(["test.show", "test.raised", "test.join"]));
});
