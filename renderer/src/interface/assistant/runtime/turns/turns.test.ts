/*
 * Runs whole assistant turns against a real document store, with an `AgentHost` in the agent's
 * place that makes calls and ends turns on demand. Each test sends a message, lets the agent call
 * methods, ends the turn, and then looks at the model, the chat state and the stored conversation.
 * The assistant's stores and the edit lease are shared by the whole module, so every test gets a
 * new document and agent, and the cleanup afterwards must leave no turn or queue behind. Calls
 * that need the user's answer are started without awaiting them, since they settle only after the
 * answer.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import type { AssistantSession } from "#foundation/model/assistant/assistant-session.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { TEMPLATE_HOST } from "#interface/agent-api/session/app-session-host.ts";
import { registerApi } from "#store/api/api-registry.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { acquireLease, currentLease, releaseLease, requestLeaseStop } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { AgentHost } from "#test/support/agents/agent-host.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, type TestDocument } from "#test/support/program/api-client.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";

import { activeSession, assistantSessionActions } from "../../conversations/session-store.ts";
import { assistantSessionsSaver } from "../../conversations/sessions-saver.ts";
import { transcriptToEvents } from "../../conversations/transcript-to-events.ts";
import { assistantActions } from "../assistant-actions.ts";
import { ASSISTANT_KIT } from "../assistant-kit.ts";
import { currentTurnLeaseId } from "../assistant-runtime.ts";
import { assistantStore } from "../assistant-store.ts";
import { followLoadedSession } from "../conversation-actions.ts";
import { attachAssistantSession, installAssistantRuntime } from "../install-runtime.ts";

import { imageKey } from "./flush-transcript.ts";

/**
 * The document of every test starts with these two steps: a 20 by 10 sketch and an extrusion of it
 * by 3. They count as the user's own, as they exist before any turn.
 */
const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
const plate = extrudeStep("feature-extrude-2", outline.id, { distance: 3 });
const profile = { kind: "sketch", featureId: outline.id };

/**
 * Hides the browser's global `document` in this module. Both variables are set anew before each
 * test, so helpers must read them when called and not keep them.
 */
let document: TestDocument;
let agent: AgentHost;
/**
 * Reads the state afresh at each call; a state kept from before an action would show old features.
 */
const model = () => document.store.getState();
const names = (): readonly string[] => model().features.map(({ name }) => name);
const chat = assistantStore.getState;
/**
 * The newest note in the stored conversation, which is where a finished turn leaves its summary.
 */
const lastNote = () => activeSession()?.events.findLast(({ state }) => state === "note")?.detail;

const savedTexts = (): readonly unknown[] => {
  // `Object()` gives an untyped value, so the saved fields can be read without casts. The last
  // session in the saved list is the one examined.
  const { assistantSessions } = Object(assistantSessionsSaver.save()?.fields);
  return Array.from(assistantSessions.at(-1).events, (record) => Object(record).text);
};

/** For each row of the stored conversation, whether it has pictures. */
const shownPictures = () => {
  // Only the presence of a key in `images` is asked, so an empty list of pictures counts too.
  const session = activeSession();
  const rows = session ? transcriptToEvents(session) : [];
  return rows.map((row) => row.kind === "command" && chat().images.has(imageKey(row)));
};

/**
 * These helpers return the pending call, so that a test can run several at once or answer an
 * approval in between.
 */
const rename = (name: string) => agent.call("feature.rename", { featureId: plate.id, name });
const addStep = (name: string) =>
  agent.call("feature.create", { kind: "extrude", name, params: { profile, distance: 9 } });
const deleteStep = (featureId: unknown) => agent.call("feature.delete", { featureId });

/** As when a project is opened. */
function loadConversations(sessions: readonly AssistantSession[]): void {
  // The sessions must be in place before the assistant follows the loaded one.
  assistantSessionActions.replaceAll(sessions);
  followLoadedSession();
}

/**
 * `given` is spread last, so a test may replace the prompt.
 */
const askUser = (given: object) => agent.callTool("user_pick", { prompt: "Which step?", ...given });
/**
 * The rejection makes `waitFor` try again until a question is there, and then the question itself
 * is returned.
 */
const waitingPick = () => vi.waitFor(() => chat().pick ?? Promise.reject(new Error("Nothing was asked")));

/**
 * Both are awaited: a turn is over for these tests when the chat is no longer busy and the edit
 * lease has been given back.
 */
const whenIdle = () => vi.waitFor(() => expect([chat().busy, currentLease()]).toEqual([false, null]));
async function endTurn(how?: "failed"): Promise<void> {
  agent.end(how);
  await whenIdle();
}

/** Waits until the user is asked, and answers. */
async function answerApproval(decision: "approved" | "denied"): Promise<string> {
  // An approval that was answered earlier is no longer pending, so this keeps trying until a new
  // one has come.
  const approval = await vi.waitFor(() => {
    const asked = chat().live.findLast((event) => event.kind === "approval");
    expect(asked?.state).toBe("pending");
    return asked;
  });
  // The title is handed back so that a test can check what the user was asked.
  expect(assistantActions.respondApproval(approval?.requestId ?? "", decision)).toBe(true);
  return approval?.title ?? "";
}

// Registration happens once for all tests, while documents and agents are made for each.
beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
  const spec = {
    kind: "command",
    capability: "document.write",
    summary: "",
    params: { type: "object" },
    result: "",
  } as const;
  // The handler changes nothing, so the relief test sees just what the assistant does around the
  // call.
  const method = { spec, handler: () => ({}) };
  registerApi("test-reliefs", {
    methods: [{ order: 1e6, methods: { "relief.clean": method, "relief.delete": method } }],
  });
});
// The session needs the open document, and the runtime needs the session and the agent. The
// refresh is awaited last, so that the agent has been found before a test sends anything.
beforeEach(async () => {
  document = await openDocument([outline, plate]);
  agent = new AgentHost();
  const lease = { kind: "assistant", leaseId: currentTurnLeaseId } as const;
  attachAssistantSession({ session: new ApiClient(document, { ...TEMPLATE_HOST, lease }), store: document.store });
  installAssistantRuntime(ASSISTANT_KIT, agent, "");
  await assistantActions.refresh();
});
// The queue is emptied before the turn is interrupted, so that no waiting message is left to start
// another turn. The new session then clears what the chat still shows.
afterEach(async () => {
  for (const { id } of chat().queued) assistantActions.removeQueued(id);
  await assistantActions.interrupt();
  assistantActions.newSession();
});

it("makes one step of undo of whatever a turn did, and takes it back as a whole", async () => {
  const before = names();
  await assistantActions.send("Add a rib");
  // The two calls overlap, and a third follows. All must end up in the same step of undo.
  await Promise.all([rename("Base"), addStep("Rib")]);
  await rename("Board");
  await endTurn();

  expect(names()).toEqual([outline.name, "Board", "Rib"]);
  // The plate was renamed twice but counts as one changed step, because the summary compares the
  // start with the end and not call by call.
  expect(lastNote()).toBe("Added 1 step; changed 1 step · one undo step (Ctrl+Z) · Claude Code · default model");
  const added = model().features.at(-1)?.id;
  expect(chat()).toMatchObject({
    reviewUndoable: true,
    review: { addedFeatureIds: [added], changedFeatureIds: [plate.id] },
  });
  // The turn added one step, so position 0 puts the rollback bar before the rib. When the bar is
  // moved by other means, the scrub position is dropped.
  assistantActions.scrubReview(0);
  expect(model().rollbackBefore).toBe(added);
  model().setRollback(null);
  expect(chat().reviewScrub).toBeNull();
  assistantActions.scrubReview(0);

  assistantActions.undoTurn();
  // `canUndo` is false after a single undo, which shows that the three calls left just one entry
  // in the history. The rollback set by scrubbing is gone as well.
  expect([names(), model().rollbackBefore, model().history.canUndo, chat().review]).toEqual([
    before,
    null,
    false,
    null,
  ]);
  model().redo();
  expect(names()).toHaveLength(3);
});

it("offers no Undo turn once the newest step of undo is the user's", async () => {
  await assistantActions.send("Rename it");
  await rename("Base");
  await endTurn();
  expect(chat().reviewUndoable).toBe(true);
  // The user's edit is now the newest entry, so undoing would take back that one instead of the
  // turn. The turn's review remains visible until a new session begins.
  model().renameFeature(outline.id, "Mine");
  assistantActions.undoTurn();
  expect([chat().reviewUndoable, names()]).toEqual([false, ["Mine", "Base"]]);
  expect(chat().review).not.toBeNull();
  assistantActions.newSession();
  expect(chat().review).toBeNull();
});

it("leaves the turn to be undone when Undo would take back something else", async () => {
  await assistantActions.send("Rename it");
  await rename("Base");
  await endTurn();
  const undoLine = vi.fn<() => void>();
  // With a sketch session open and a delegate set, an undo would go to the sketch's own history.
  // Undo turn must then do nothing: it neither calls the delegate nor gives up the offer.
  setSketchSessionProbe(() => true);
  model().setHistoryDelegate({ undo: undoLine, redo: () => {}, canUndo: () => true, canRedo: () => false });
  assistantActions.undoTurn();
  // Both are set back by hand, since the probe isn't tied to this test's document and would reach
  // into later tests.
  model().setHistoryDelegate(null);
  setSketchSessionProbe(() => false);
  expect([undoLine.mock.calls, names(), chat().reviewUndoable]).toEqual([[], [outline.name, "Base"], true]);

  // A lease held by someone else blocks it likewise. Once that is released, the same action works,
  // so the refusals above lost nothing.
  const other = acquireLease({ holder: "external", label: "Another agent" });
  assistantActions.undoTurn();
  releaseLease(other?.id ?? "");
  expect([names(), chat().reviewUndoable]).toEqual([[outline.name, "Base"], true]);
  assistantActions.undoTurn();
  expect([names(), chat().review]).toEqual([[outline.name, plate.name], null]);
});

it("keeps the review while a tool holds the model rolled back", async () => {
  await assistantActions.send("Add a rib");
  await addStep("Rib");
  await endTurn();
  assistantActions.scrubReview(0);
  const rib = model().features.at(-1)?.id;
  // While a tool is active, neither keeping the review nor ending the scrub may move the rollback
  // bar, as the tool works on the model in that state. The review stays with it.
  document.store.setState({ activeTool: { kind: "test", phase: "preview" } });
  assistantActions.keepReview();
  assistantActions.scrubReview(null);
  assistantActions.keepReview();
  expect([model().rollbackBefore, chat().review !== null]).toEqual([rib, true]);

  document.store.setState({ activeTool: null });
  // With the tool gone, keeping the review puts the bar back at the end and closes the review in
  // one go.
  assistantActions.keepReview();
  expect([model().rollbackBefore, chat().review]).toEqual([null, null]);
});

it("asks before it destroys what was there, and only then", async () => {
  await assistantActions.send("Tidy up");
  // The rib was made in this turn, so deleting it needs no approval. The plate is older and does.
  const { featureId } = Object(await addStep("Rib"));
  expect(await deleteStep(featureId)).toMatchObject({ committed: true });

  // Not awaited here: the call waits for the answer that the next line gives.
  const refused = deleteStep(plate.id);
  expect(await answerApproval("denied")).toBe(`Delete the step “${plate.name}”`);
  expect(await refused).toMatchObject({ code: "permissionDenied" });
  expect(names()).toHaveLength(2);
  // The earlier denial isn't remembered as an answer, so a second attempt asks again.
  const allowed = deleteStep(plate.id);
  await answerApproval("approved");
  expect(await allowed).toMatchObject({ committed: true });
  expect(names()).toHaveLength(1);
});

it("asks once before it changes a relief of the user, and says that Undo doesn't reach it", async () => {
  const relief = { ...scannedTriangle, id: "relief-1", name: "Coin", derivedFrom: "relief" };
  model().importReferenceMesh(relief);
  await assistantActions.send("Smooth the coin");
  const smoothed = agent.call("relief.clean", { reliefId: relief.id });
  expect(await answerApproval("approved")).toBe("Change the relief “Coin”");
  await smoothed;
  // Awaited without an answer: the approval given for this relief covers further changes to it in
  // the turn. Deleting it is a separate question, asked below.
  await agent.call("relief.clean", { reliefId: relief.id });
  const positions = Float32Array.of(...scannedTriangle.positions.subarray(0, -1), 9);
  // The handlers do nothing, so the changed mesh is put into the store by hand, with its last
  // coordinate set to 9. That is the difference which the closing note reports.
  document.store.setState({ referenceMeshes: [{ ...relief, positions }] });
  const deleted = agent.call("relief.delete", { reliefId: relief.id });
  expect(await answerApproval("denied")).toBe("Delete the relief “Coin”");
  expect(await deleted).toMatchObject({ code: "permissionDenied" });
  await endTurn();
  expect(lastNote()).toBe("Changed meshes, which Undo leaves as they are · Claude Code · default model");
});

it("takes back only its own steps unasked, however the calls come", async () => {
  model().renameFeature(plate.id, "Mine");
  await assistantActions.send("Undo it");
  // Nothing is staged, so this is no step.
  await agent.call("transaction.begin");
  // An empty transaction must not pass for a change by the turn, or the next undo would take back
  // the user's rename unasked.
  await agent.call("transaction.commit");
  const first = agent.call("history.undo");
  await answerApproval("denied");
  expect(await first).toMatchObject({ code: "permissionDenied" });

  await rename("Its own");
  // Both undos start before either has ended. The first takes back the turn's own rename; the
  // second would reach the user's and has to ask, which shows that the turn's steps are counted
  // correctly even when calls overlap.
  const undone = [agent.call("history.undo"), agent.call("history.undo")] as const;
  expect(await answerApproval("denied")).toBe("Undo a change made before this turn");
  expect(await Promise.all(undone)).toMatchObject([{ canRedo: true }, { code: "permissionDenied" }]);
  expect(names()).toContain("Mine");
});

it("lets a call end before it stops the agent, and leaves nothing behind", async () => {
  await assistantActions.send("Work");
  await agent.call("transaction.begin");
  // The unanswered approval keeps a call under way, so the stop has something to wait for. It also
  // leaves the transaction open.
  const asked = deleteStep(plate.id);
  await vi.waitFor(() => expect(chat().live.some(({ kind }) => kind === "approval")).toBe(true));
  requestLeaseStop();
  // From the request to stop onwards, new calls are refused with `stopped`, while the waiting one
  // is settled as denied.
  expect(await agent.call("features.list")).toMatchObject({ code: "stopped" });
  expect(await asked).toMatchObject({ code: "permissionDenied" });
  await whenIdle();
  // The agent is interrupted exactly once, however the stop and the end of the last call fall
  // together.
  expect(agent.requests.filter(({ kind }) => kind === "interrupt")).toHaveLength(1);
  expect([lastNote(), activeSession()?.state]).toEqual(["Stopped · Claude Code · default model", "interrupted"]);
  // A call that arrives after the turn has ended must not reach the model.
  expect(await rename("Late")).toMatchObject({ code: "busy" });

  // An open transaction would swallow this.
  await assistantActions.send("Again");
  await rename("Base");
  expect(names()).toContain("Base");
});

it("mentions a body by the name that the user gave it", async () => {
  const bodyId = `body:${plate.id}`;
  // The name is kept in the items store and not in a feature, so the prompt has to look it up
  // there. The id goes along with it, as the agent needs that for its calls.
  itemsStore.getState().renameBody(bodyId, "Lid");
  model().setSelection([{ kind: "body", bodyId }]);
  assistantActions.addSelection();
  await assistantActions.send("Make it thinner");
  expect(agent.turn?.prompt).toContain(`- Body “Lid”: {"bodyId":"${bodyId}"}`);
});

it("sends what was queued once a turn has completed, and not after a failure", async () => {
  model().setSelection([{ kind: "feature", featureId: plate.id }]);
  await assistantActions.send("First");
  const firstTurn = agent.turn?.turnId;
  // The selection is added after the first message, so it belongs to the second. Queuing takes the
  // references along and leaves the list empty for the third.
  assistantActions.addSelection();
  await assistantActions.send("Second");
  await assistantActions.send("Third");
  expect(chat()).toMatchObject({ queued: [{ text: "Second" }, { text: "Third" }], references: [] });

  // Completion sends the next message by itself, one per turn: the third is still waiting
  // afterwards.
  agent.end();
  await vi.waitFor(() => expect(agent.turn?.prompt).toContain(`Second\n\nReferences`));
  expect(agent.turn?.prompt).toContain(`- Step “${plate.name}”: {"kind":"feature","featureId":"${plate.id}"}`);
  // The first one is reported again, too late.
  agent.end("failed", firstTurn);
  // The late report names the first turn, so it must not end the second one that is now running.
  expect(chat().busy).toBe(true);
  await endTurn("failed");
  expect(chat().queued).toMatchObject([{ text: "Third" }]);
  // All turns of the conversation share one agent session.
  expect(agent.requests.filter(({ kind }) => kind === "openSession")).toHaveLength(1);
});

it("says why a message can't be sent, keeps it, and can send the next one", async () => {
  await assistantActions.send("First");
  await assistantActions.send("Second");
  // The failure leaves the second message in the queue, which gives `sendQueued` something to try.
  await endTurn("failed");
  const lease = acquireLease({ holder: "external", label: "Script" });
  // The model belongs to the script now. The queued message must survive the failed attempt, and
  // the error names who holds the lease.
  await assistantActions.sendQueued();
  expect(chat().queued).toMatchObject([{ text: "Second" }]);
  expect(await assistantActions.send("Now")).toBe(false);
  expect(chat().live.at(-1)).toMatchObject({
    code: "leaseHeld",
    message: expect.stringContaining("Script is working"),
  });
  releaseLease(lease?.id ?? "");

  // Here the lease is free but the host refuses the turn. The lease taken for the attempt has to
  // be given back, or the next message would be blocked by the assistant itself.
  agent.answers.set("sendTurn", new Error("The host is full."));
  expect(await assistantActions.send("Now")).toBe(false);
  expect([chat().busy, currentLease()]).toEqual([false, null]);
  expect(chat().live).toMatchObject([{ code: "sendFailed", message: "The host is full.", recoverable: true }]);
  agent.answers.clear();
  await assistantActions.send("Now");
  expect(chat().busy).toBe(true);
});

it("goes on with an agent that was updated meanwhile, once it is looked for again", async () => {
  await assistantActions.send("First");
  await endTurn();
  // The agent is still the same, so this refresh causes no new session.
  await assistantActions.refresh();
  await assistantActions.send("Second");
  await endTurn();
  // A different executable hash makes it another identity. The session is then opened anew but
  // resumes the thread, so the conversation isn't lost.
  agent.identity = { ...agent.identity, canonicalExecutableHash: "cd".repeat(32) };
  await assistantActions.refresh();
  await assistantActions.send("Third");
  const opened = agent.requests.filter(({ kind }) => kind === "openSession");
  expect(opened).toMatchObject([{}, { identity: agent.identity, resumeThreadId: activeSession()?.threadId }]);
});

it("gives no agent the model that was chosen for another", async () => {
  const kept = { model: "opus", effort: "high" };
  const none = { model: null, effort: null };
  const stored = { name: "", createdAt: "", updatedAt: "", state: "idle", events: [], ...kept } as const;
  const own: AssistantSession = { ...stored, id: "own", provider: "claude" };
  const others: AssistantSession = { ...stored, id: "others", provider: "codex" };
  // The last session of the list becomes the active one, so here it is the one of the agent at
  // hand, and its stored model applies.
  loadConversations([others, own]);
  expect(chat().choice).toEqual(kept);
  // This session names the same model, but for another provider, so the choice stays empty.
  assistantActions.selectSession("others");
  expect(chat().choice).toEqual(none);
  loadConversations([own, others]);
  expect(chat().choice).toEqual(none);

  // Opened before any agent was found.
  assistantStore.setState({ provider: null });
  loadConversations([own, others]);
  await assistantActions.refresh();
  // The provider is settled only by the refresh. The model stored for the other one must not slip
  // through because the session was loaded earlier.
  expect([chat().provider, chat().choice]).toEqual(["claude", none]);
  await assistantActions.send("Go on");
  expect(agent.turn).not.toHaveProperty("model");
  await endTurn();
  // Going on has handed the session over to the agent at hand. Selecting it again must not bring
  // back the model from its earlier provider.
  assistantActions.selectSession("own");
  assistantActions.selectSession("others");
  expect([activeSession()?.provider, chat().choice]).toEqual(["claude", none]);
});

it("goes on showing the pictures of earlier steps when another agent is asked", async () => {
  const step = { kind: "command", id: "look", at: "", command: "view_render", state: "completed" } as const;
  const times = { createdAt: "", updatedAt: "" };
  const others: AssistantSession = {
    ...times,
    id: "others",
    name: "",
    provider: "codex",
    state: "idle",
    events: [step],
  };
  assistantSessionActions.replaceAll([others]);
  // The key holds the provider that the session had when the picture was stored.
  assistantStore.setState({ images: new Map([["codex:others:command:look", []]]) });
  expect(shownPictures()).toEqual([true]);
  await assistantActions.send("Go on");
  // The session's provider has changed by now, yet the old row must still lead to the old key.
  expect([activeSession()?.provider, shownPictures()]).toEqual(["claude", [true]]);
});

it("saves with the project what a running turn was asked", async () => {
  await assistantActions.send("Add a rib");
  // Saved while the turn runs, so closing the project now wouldn't lose the question.
  expect(savedTexts()).toEqual(["Add a rib"]);
  await endTurn();
  // Ending the turn must not store the question a second time.
  expect(savedTexts().filter((text) => text === "Add a rib")).toHaveLength(1);
});

it("gives the model back when the host stops during a turn", async () => {
  await assistantActions.send("Work");
  await rename("Base");
  agent.stop();
  // Checked without waiting, so everything has to be released by the time `stop` returns.
  expect([chat().busy, currentLease(), activeSession()?.state]).toEqual([false, null, "interrupted"]);
  expect(chat()).toMatchObject({ available: false, unavailableReason: "The assistant bridge has stopped." });
  // What the turn had done so far stays in the history as a step that the user can take back.
  model().undo();
  expect(names()).toEqual([outline.name, plate.name]);
});

it("gives an agent the answer that the user points at", async () => {
  await assistantActions.send("Round a corner");
  const chosen = askUser({ candidates: [{ featureId: outline.id }, { featureId: plate.id, note: "the top" }] });
  const { id, candidates } = await waitingPick();
  expect(candidates).toMatchObject([{}, { note: "the top" }]);
  // Just one question can be open at a time; the second is refused and the first goes on waiting.
  expect(await askUser({})).toMatchObject({ code: "busy" });
  // Candidates count from 0, so with two of them 2 is out of range. Index 1 is the plate, reported
  // as choice B.
  expect(assistantActions.respondPick(id, { candidate: 2 })).toBe(false);
  assistantActions.respondPick(id, { candidate: 1 });
  expect(await chosen).toMatchObject({ picked: true, choice: "B", items: [{ kind: "feature", featureId: plate.id }] });

  const selected = askUser({ kinds: ["feature"], min: 2 });
  const second = (await waitingPick()).id;
  model().setSelection([{ kind: "feature", featureId: plate.id }]);
  // One selected step is fewer than the two required, so the question stays open until the end of
  // the turn settles it.
  expect(assistantActions.respondPick(second, "use")).toBe(false);
  await endTurn();
  expect(await selected).toEqual({ picked: false, reason: "interrupted" });
});

it("forgets one project's conversation in the next", async () => {
  await assistantActions.send("Rename it");
  await rename("Base");
  await endTurn("failed");
  model().setSelection([{ kind: "feature", featureId: plate.id }]);
  assistantActions.addSelection();
  // Before this, the chat holds a review and a reference. Loading another document must clear
  // both, and the agent's session is closed so that it can't carry the talk over.
  model().loadDocument([]);
  expect(chat()).toMatchObject({ review: null, references: [], live: [], reviewUndoable: false });
  expect(agent.requests.at(-1)).toMatchObject({ kind: "closeSession" });
});
