/*
 * Takes a user message from the chat to the agent. send checks that the app is ready, gets the
 * agent's thread, begins a turn and hands over the prompt; while busy it queues instead. Agent
 * events come back through onAgentEvent, which finishes the turn on its terminal state, and a
 * completed turn then calls sendQueued for the next message. The store's busy flag and references
 * and the runtime's stopRequested are shared by these steps, so their order matters.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { leaseBusyMessage, leaseExists } from "#store/edit-lease.ts";

import { activeSession, assistantSessionActions } from "../../conversations/session-store.ts";
import type { AgentEvent } from "../../events/agent-event.ts";
import { withSkillRequest } from "../../skills/skill-mentions.ts";
import { assistantRuntime } from "../assistant-runtime.ts";
import type { ModelChoice } from "../assistant-state.ts";
import { assistantStore } from "../assistant-store.ts";
import { postError, postEvent, postNote, postUserMessage } from "../local-events.ts";
import { mergeReferences, promptWithReferences } from "../references.ts";
import { endReview } from "../review-actions.ts";
import { ensureThread } from "../thread-binding.ts";

import { isTerminalTurnState, type AssistantTurn } from "./assistant-turn.ts";
import { beginTurn } from "./begin-turn.ts";
import { finishTurn } from "./finish-turn.ts";
import { stop } from "./stop-turn.ts";

const MAX_QUEUED_MESSAGES = 8;
const MAX_TITLE = 48;
const CONTINUE_MESSAGE = "Continue where you stopped. Check the current state of the model first.";

/** Starts a turn with the message, or queues it while one runs. Answers false when it is still to be sent. */
export async function send(message: string): Promise<boolean> {
  const text = message.trim();
  // Blank text counts as dealt with, so the caller does not keep it as unsent.
  if (text === "") return true;
  if (assistantStore.getState().busy) {
    queue(text);
    return true;
  }
  const ready = readyToSend();
  if (!ready) return false;
  const { store, provider } = ready;
  endReview();
  assistantRuntime.stopRequested = false;
  // Set before the first await, so a second message sent while the thread is opening goes to the
  // queue and does not start a rival turn.
  assistantStore.setState({ busy: true, stopping: false, progress: null, turnStartedAt: Date.now() });
  const { references, choice } = assistantStore.getState();
  let turn: AssistantTurn | undefined;
  try {
    const conversation = activeSession() ?? assistantSessionActions.create(provider, sessionTitle(text));
    const { prompt, display } = promptWithReferences(text, references, store.getState());
    const { adapter, threadId } = await ensureThread(conversation, provider, onAgentEvent);
    // A stop can arrive while the thread is opening, when there is no turn to end yet; this is
    // where it takes effect.
    if (assistantRuntime.stopRequested) {
      // With the project, its conversation may have gone.
      const isSameProject = activeSession()?.id === conversation.id;
      if (isSameProject) postNote("Stopped", threadId);
      finishTurn("interrupted");
      // False keeps the message as unsent in the same project. After a project change it answers
      // true, so the text is not offered again in the wrong one.
      return !isSameProject;
    }
    const conversationId = conversation.id;
    // Throws when the lease is taken meanwhile; turn is then still undefined and the catch block
    // resets the chat.
    turn = beginTurn({ store, choice, conversationId, threadId, onStop: stop, whenCompleted: () => void sendQueued() });
    rememberChoice(conversationId, provider, choice);
    postUserMessage(display, threadId);
    // Cleared once the turn has begun, so a failure before this point leaves the references
    // attached for another try.
    assistantStore.setState({ references: [] });
    const { model, effort } = choice;
    await adapter.sendTurn({
      threadId,
      turnId: turn.id,
      prompt: withSkillRequest(prompt, text),
      ...(model !== null && { model }),
      ...(effort !== null && { effort }),
    });
    return true;
  } catch (error) {
    // It may have been stopped, and another one may run.
    if (turn && assistantRuntime.turn !== turn) return true;
    // Also runs when no turn began, since busy was set before the try block.
    finishTurn("failed");
    // After the turn's end, which files what was shown: only a new error offers to try again.
    postError("sendFailed", error);
    return false;
  }
}

function queue(text: string): void {
  const id = crypto.randomUUID();
  // The references move with the message, so the next one starts without them. A ninth message
  // pushes out the oldest.
  assistantStore.setState(({ queued, references }) => ({
    queued: [...queued, { id, text, references }].slice(-MAX_QUEUED_MESSAGES),
    references: [],
  }));
}

/** Null when something stands in the way, which the chat then tells. */
function readyToSend(): { readonly store: DocumentStore; readonly provider: AgentProvider } | null {
  // The checks run from the most basic obstacle to the most passing one, and just the first that
  // applies is reported.
  const { kit, bridge, session, store } = assistantRuntime;
  const { provider, unavailableReason } = assistantStore.getState();
  if (!store || !kit || !bridge || !session) {
    postError("notReady", unavailableReason);
  } else if (!provider) {
    postError("noHarness", "Choose an installed agent CLI first.");
  } else if (store.getState().activeTool || isSketchSessionOpen()) {
    postError("toolOpen", "Finish or cancel the open tool or sketch first, then send again.");
  } else if (leaseExists()) {
    postError("leaseHeld", leaseBusyMessage());
  } else {
    return { store, provider };
  }
  return null;
}

function sessionTitle(text: string): string {
  const [line = ""] = text.split("\n", 1);
  const title = line.trim();
  if (title === "") return "Session";
  // A line of 60 characters becomes its first 47 and an ellipsis, 48 in all.
  return title.length > MAX_TITLE ? `${title.slice(0, MAX_TITLE - 1)}…` : title;
}

/**
 * A null model or effort is left out of the update, so the conversation keeps the value it had.
 */
const rememberChoice = (conversationId: string, provider: AgentProvider, { model, effort }: ModelChoice): void =>
  assistantSessionActions.update(conversationId, (conversation) => ({
    ...conversation,
    provider,
    ...(model !== null && { model }),
    ...(effort !== null && { effort }),
    // Until the turn completes, and so also in a project that is saved meanwhile.
    state: "interrupted",
    updatedAt: new Date().toISOString(),
  }));

function onAgentEvent(event: AgentEvent): void {
  postEvent(event);
  const { turn } = assistantRuntime;
  if (event.kind !== "turnState" || !isTerminalTurnState(event.state)) return;
  // The end of an earlier turn may be reported late.
  if (turn && event.turnId === turn.id) finishTurn(event.state);
}

export const removeQueued = (id: string): void =>
  assistantStore.setState(({ queued }) => ({ queued: queued.filter((message) => message.id !== id) }));

export async function sendQueued(): Promise<void> {
  const { busy, queued, references: attached } = assistantStore.getState();
  const [next, ...rest] = queued;
  if (busy || !next) return;
  // The message's own references come first, so they survive the limit ahead of those attached
  // since.
  const references = mergeReferences(next.references, attached);
  // send reads the references from the store, so they have to be there before it is called.
  assistantStore.setState({ queued: rest, references });
  if (await send(next.text)) return;
  // An unsent message returns to the front, and a full queue loses its newest entry. The attached
  // references are put back only if the store still holds the merged list; otherwise they were
  // changed meanwhile and stay as they are.
  assistantStore.setState((state) => ({
    queued: [next, ...state.queued].slice(0, MAX_QUEUED_MESSAGES),
    ...(state.references === references && { references: attached }),
  }));
}

/**
 * Takes the same path as a typed message, so it is queued while a turn runs and carries the
 * attached references.
 */
export const continueTurn = (): void => void send(CONTINUE_MESSAGE);
