/*
 * Renders the whole column on the real stores and works it as a user does, by keyboard and mouse.
 * `show` sets the state and then renders; spies take the place of actions where a test looks at
 * what was asked for. The outcome is read from the page, from the calls of the spies or from the
 * stores. As the stores outlive a test, the assistant's state is set anew in `show` and the
 * sessions are emptied before each test.
 */
import { act, cleanup, render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { bridgeClient } from "#interface/host/bridge-client.ts";
import { documentStore } from "#store/document/document-store.ts";

import { assistantSessionActions, assistantSessionStore } from "../conversations/session-store.ts";
import type { AgentEvent } from "../events/agent-event.ts";
import { assistantActions } from "../runtime/assistant-actions.ts";
import type { AssistantState, HarnessDiscovery } from "../runtime/assistant-state.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { AssistantIsland } from "./assistant-island.tsx";

/**
 * Read while the module loads, before a test has changed the store. `show` spreads it first, which
 * wipes what the test before has set.
 */
const initial = assistantStore.getState();
const CLAUDE: HarnessDiscovery = {
  state: "available",
  identity: {
    provider: "claude",
    executableId: "claude",
    canonicalExecutableHash: "",
    version: "2.1.0",
    adapterVersion: "",
    capabilities: [],
  },
};
/**
 * Stands between the initial state and that of the test, so a test names just what differs, such
 * as `discoveries: []`.
 */
const READY: Partial<AssistantState> = {
  open: true,
  available: true,
  provider: "claude",
  discoveries: [CLAUDE],
};

beforeEach(() => {
  // Sessions live in a store of their own, which `show` doesn't reset.
  assistantSessionActions.replaceAll([]);
});
afterEach(() => {
  cleanup();
  // The spies sit on objects that all tests here share, so one left in place would answer in the
  // next test.
  vi.restoreAllMocks();
});

/**
 * The state is set before rendering, so the first render already sees it. Changes after that are
 * wrapped in `act`.
 */
function show(state: Partial<AssistantState>) {
  assistantStore.setState({ ...initial, ...READY, ...state });
  render(<AssistantIsland />);
  return userEvent.setup();
}

const prompt = (): HTMLTextAreaElement => screen.getByLabelText("Agent prompt");
const button = (name: string): HTMLButtonElement => screen.getByRole("button", { name });
const EVENT = { schemaVersion: 1, sequence: 1, provider: "claude", threadId: "t", createdAt: "" } as const;
const approval = (requestId: string): AgentEvent => ({
  ...EVENT,
  id: requestId,
  kind: "approval",
  requestId,
  state: "pending",
  title: `Delete ${requestId}`,
  destructive: true,
});
const completions = (): string[] => screen.queryAllByRole("option").map(({ textContent }) => textContent);
const sessionName = (): string | undefined => assistantSessionStore.getState().sessions[0]?.name;

it("sends what was written, and queues it while a turn runs", async () => {
  const send = vi.spyOn(assistantActions, "send").mockResolvedValue(true);
  const user = show({});
  expect(button("Send").disabled).toBe(true);
  // Enter alone breaks the line and Control+Enter sends. The blanks at both ends are gone from
  // what is sent, the line break inside stays.
  await user.type(prompt(), " a plate{Enter}with a hole {Control>}{Enter}{/Control}");
  expect(send.mock.calls).toEqual([["a plate\nwith a hole"]]);
  expect(prompt().value).toBe("");
  // Without this, two prompts would be on the page and `getByLabelText` would throw.
  cleanup();

  const second = show({ busy: true });
  // With a turn running, there is nothing to queue until something is written.
  expect(screen.queryByRole("button", { name: "Queue" })).toBeNull();
  await second.type(prompt(), "then feet");
  await second.click(button("Queue"));
  expect(send).toHaveBeenLastCalledWith("then feet");
});

it("gives a message back that was refused, with what was written since", async () => {
  const answers: ((isTaken: boolean) => void)[] = [];
  // The promise is made at once and its `resolve` kept, so the test can write "and" after sending
  // but before the answer.
  vi.spyOn(assistantActions, "send").mockReturnValue(new Promise((resolve) => void answers.push(resolve)));
  const user = show({});
  await user.type(prompt(), "a plate{Control>}{Enter}{/Control}and");
  answers[0]?.(false);
  // The refused text comes first, then a blank line, then what was written meanwhile; neither
  // overwrites the other.
  await vi.waitFor(() => expect(prompt().value).toBe("a plate\n\nand"));
});

it("tries a refused message again, and goes on with the turn when there is none", async () => {
  const send = vi.spyOn(assistantActions, "send").mockResolvedValue(true);
  const continueTurn = vi.spyOn(assistantActions, "continueTurn").mockReturnValue();
  const refusal = {
    ...EVENT,
    id: "e",
    kind: "error",
    code: "toolOpen",
    message: "A tool is open",
    recoverable: true,
  } as const;
  const user = show({ live: [refusal] });
  await user.type(prompt(), "a plate");
  // The same button does two things: with a text in the prompt it sends that, and since sending
  // empties the prompt, the second click finds none and continues the turn.
  await user.click(button("Retry / resume"));
  expect(send.mock.calls).toEqual([["a plate"]]);
  await user.click(button("Retry / resume"));
  expect(continueTurn).toHaveBeenCalledOnce();
});

it("keeps a message that no agent could take", async () => {
  const send = vi.spyOn(assistantActions, "send").mockResolvedValue(true);
  const user = show({ discoveries: [] });
  expect(screen.getByText("No local harness discovery result is available.")).toBeTruthy();
  await user.type(prompt(), "a plate{Control>}{Enter}{/Control}");
  // Without a discovered agent the keys that send do nothing, and the text stays.
  expect([send.mock.calls.length, prompt().value]).toEqual([0, "a plate"]);
});

it("keeps what was written while there is no bridge", async () => {
  vi.spyOn(bridgeClient, "probe").mockResolvedValue({ found: false });
  const user = show({});
  await user.type(prompt(), "A long message");
  // `IslandBody` now renders something else than the chat area, so the text survives only because
  // it is held above it, in `unsent`.
  act(() => assistantStore.setState({ available: false }));
  expect(screen.queryByLabelText("Agent prompt")).toBeNull();
  act(() => assistantStore.setState({ available: true }));
  expect(prompt().value).toBe("A long message");
});

it("cuts a prompt at its limit", async () => {
  const user = show({});
  await user.click(prompt());
  // Pasted, since typing would simulate 70,000 single key presses. The limit is 64 × 1024.
  await user.paste("x".repeat(70_000));
  expect(prompt().value).toHaveLength(65_536);
});

it("completes skills and runs commands from the prompt", async () => {
  const newSession = vi.spyOn(assistantActions, "newSession").mockReturnValue();
  const user = show({});
  // A "$" or "/" inside a word is plain text; the list that opens belongs to the last word, which
  // begins with "$".
  await user.type(prompt(), "cost$pr and/or $printable");
  expect(completions()[0]).toContain("$printable-part");
  await user.keyboard("{Escape}");
  expect(completions()).toEqual([]);
  // Escape closes the list just until more is written. Tab then completes the word and adds the
  // blank before "now".
  await user.keyboard("-{Tab}now");
  expect(prompt().value).toBe("cost$pr and/or $printable-part now");

  await user.clear(prompt());
  // A blank before the slash doesn't keep the commands from being offered.
  await user.type(prompt(), " /");
  expect(completions()).toHaveLength(4);
  await user.keyboard("{ArrowUp}{ArrowDown}{Enter}");
  // The command runs in place of being sent as a message, and its text is taken out of the prompt.
  expect([newSession.mock.calls.length, prompt().value]).toEqual([1, ""]);
});

it("asks for the newest approval first, then for the one before", async () => {
  const respond = vi.spyOn(assistantActions, "respondApproval").mockReturnValue(true);
  const user = show({ busy: true, live: [approval("one"), approval("two")] });
  const bar = within(screen.getByRole("region", { name: "Pending agent approval" }));
  expect(bar.getByText("Delete two")).toBeTruthy();
  await user.click(bar.getByRole("button", { name: "Approve" }));
  await user.click(bar.getByRole("button", { name: "Deny" }));
  // The mocked action changes no state, so "two" stays the newest pending approval and both clicks
  // answer it.
  expect(respond.mock.calls).toEqual([
    ["two", "approved"],
    ["two", "denied"],
  ]);
});

it("renames a session, but not to nothing, and keeps its name on Escape", async () => {
  const session = assistantSessionActions.create("claude", "Plate");
  const user = show({});
  const rename = async (keys: string): Promise<string | undefined> => {
    // Matched by its ending, as the button's label begins with the name that this test changes.
    await user.click(screen.getByRole("button", { name: /Session menu$/ }));
    await user.click(screen.getByRole("menuitem", { name: "Rename…" }));
    // Typed without a click: the field must have taken the focus. "Lid" comes out alone, so it
    // also replaces the old name.
    await user.keyboard(keys);
    return sessionName();
  };
  expect(await rename("  {Enter}")).toBe("Plate");
  expect(await rename("Lid{Escape}")).toBe("Plate");
  expect(await rename("Lid{Enter}")).toBe("Lid");
  // The object from before the renaming is unchanged, as a session is replaced and not altered in
  // place.
  expect(session.name).toBe("Plate");
});

it("asks for no name of a conversation that begins after the command to rename", async () => {
  const user = show({});
  // There is no session yet, so the command has nothing to rename. It must not wait for one and
  // then take the focus from the prompt.
  await user.type(prompt(), "/rename{Enter}");
  act(() => void assistantSessionActions.create("claude", "Plate"));
  await user.keyboard("and a lid");
  expect([prompt().value, screen.queryByLabelText("Session name")]).toEqual(["and a lid", null]);
});

it.each([
  ["Enter", "Lid"],
  ["Escape", "Plate"],
])("goes on with the prompt after a new name and %s", async (key, name) => {
  assistantSessionActions.create("claude", "Plate");
  const user = show({});
  // All in one go, without a click on the prompt: both keys must give the focus back, or "Add
  // feet" would be lost.
  await user.type(prompt(), `/rename{Enter}Lid{${key}}Add feet`);
  expect([sessionName(), prompt().value]).toEqual([name, "Add feet"]);
});

it("keeps the skill that is being written when its dialog closes", async () => {
  const user = show({ settings: "skills" });
  await user.click(button("New skill"));
  await user.keyboard("Add feet.");
  // "Done" closes the dialog with the skill unsaved. Saving works after reopening it, so the draft
  // is kept outside the dialog.
  await user.click(button("Done"));
  expect(screen.queryByRole("dialog")).toBeNull();
  await user.click(button("Assistant settings"));
  await user.click(screen.getByRole("tab", { name: "Skills" }));
  await user.click(button("Save project skill"));
  expect(screen.getByRole("region", { name: "My skill" }).textContent).toContain("Add feet.");

  // In a copy of the project it must not replace the skill of the same id.
  await user.click(button("Edit skill"));
  expect(button("Save project skill").disabled).toBe(false);
  // Another document is loaded while the form is open, and the form itself stays; just saving is
  // barred.
  act(() => void documentStore.getState().loadDocument([]));
  expect(button("Save project skill").disabled).toBe(true);
  await user.click(button("Cancel"));
  // The form goes away with its focused button, so the focus has to move to an element that
  // remains, here the one marked as current.
  expect(document.activeElement?.getAttribute("aria-current")).toBe("true");
});

it("offers to go on after an interrupted turn", async () => {
  const continueTurn = vi.spyOn(assistantActions, "continueTurn").mockReturnValue();
  const { id } = assistantSessionActions.create("claude", "Plate");
  assistantSessionActions.update(id, (session) => ({ ...session, state: "interrupted" }));
  // The session is stored as interrupted, but a running turn hides that, both in the notice and in
  // the menu.
  const user = show({ busy: true });
  expect(screen.queryByText("The last turn did not finish.")).toBeNull();
  await user.click(button("Plate: Session menu"));
  expect(screen.queryByText(/interrupted/)).toBeNull();
  cleanup();
  // The same session, now without a running turn.
  show({});
  await user.click(button("Plate: Session menu"));
  expect(screen.getByText(/interrupted/)).toBeTruthy();
  await user.keyboard("{Escape}");
  await user.click(button("Continue"));
  expect(continueTurn).toHaveBeenCalledOnce();
});

// Each letter is typed right after a choice, with no click on the prompt in between. "abcd"
// therefore shows that the focus came back each time, with the caret at the end.
it("goes on with the prompt after a choice beside it", async () => {
  const user = show({});
  await user.type(prompt(), "a");
  await user.click(screen.getByRole("button", { name: /^Model: / }));
  await user.click(screen.getByRole("menuitemradio", { name: "CLI default" }));
  await user.keyboard("b");
  await user.click(screen.getByRole("button", { name: /^Model: / }));
  await user.click(screen.getByRole("menuitem", { name: "Other model…" }));
  await user.keyboard("opus-5{Enter}c");
  await user.click(button("Add selection"));
  await user.keyboard("d");
  expect(prompt().value).toBe("abcd");
});

it("takes the id of a model that isn't listed, unless it can't be one", async () => {
  const user = show({});
  const choose = async (id: string): Promise<string | null> => {
    await user.click(screen.getByRole("button", { name: /^Model: / }));
    await user.click(screen.getByRole("menuitem", { name: "Other model…" }));
    await user.keyboard(`${id}{Enter}`);
    return assistantStore.getState().choice.model;
  };
  expect(await choose("opus-5")).toBe("opus-5");
  // The refused id leaves the earlier choice in place and doesn't clear it.
  expect(await choose("--config")).toBe("opus-5");
  expect(screen.getByRole("button", { name: "Model: Claude · opus-5" })).toBeTruthy();
});

it("shows the menu again after the id of another program's model, unless the user goes on elsewhere", async () => {
  const opencode: HarnessDiscovery = { ...CLAUDE, identity: { ...CLAUDE.identity, provider: "opencode" } };
  const user = show({ discoveries: [CLAUDE, opencode] });
  const typeIdFor = async (program: string, id: string): Promise<void> => {
    await user.click(screen.getByRole("menuitem", { name: new RegExp(`^${program}`, "u") }));
    const models = screen.getByRole("menu", { name: `${program} models` });
    await user.click(within(models).getByRole("menuitem", { name: "Other model…" }));
    await user.keyboard(id);
  };
  await user.click(screen.getByRole("button", { name: /^Model: / }));
  // Ends with Enter, so the user is still in the menu, which comes back with the new id checked.
  await typeIdFor("OpenCode", "local/one{Enter}");
  const menu = screen.getByRole("menu", { name: "Agent and model" });
  expect(within(menu).getByRole("menuitemradio", { name: "local/one" }).getAttribute("aria-checked")).toBe("true");
  // No Enter here: clicking elsewhere takes the id too, but the menu stays closed and the prompt
  // keeps the focus.
  await typeIdFor("Claude Code", "opus-5");
  await user.click(prompt());
  expect([screen.queryByRole("menu"), document.activeElement]).toEqual([null, prompt()]);
  expect(assistantStore.getState().choice.model).toBe("opus-5");
});
