import type { AssistantHostBridge } from "#interface/host/assistant-bridge.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { isOtherDocument } from "#store/document/is-other-document.ts";

import { onSessionsLoaded, setUnfinishedRecords } from "../conversations/sessions-saver.ts";
import { answerToolRequest } from "../tools/answer-tool-request.ts";

import { assistantRuntime, type AssistantKit } from "./assistant-runtime.ts";
import { assistantStore } from "./assistant-store.ts";
import { followLoadedSession } from "./conversation-actions.ts";
import { refresh } from "./provider-actions.ts";
import { dropThread } from "./thread-binding.ts";
import { finishTurn } from "./turns/finish-turn.ts";
import { runningMessages } from "./turns/flush-transcript.ts";
import { stop } from "./turns/stop-turn.ts";

/** Both halves of the module install their part, in any order. */
const isComplete = (): boolean => assistantRuntime.bridge !== null && assistantRuntime.session !== null;

const announceCompletion = (): void => {
  if (isComplete()) assistantStore.setState({ available: true, unavailableReason: "" });
};

/** The document that the assistant works on, and its way there. */
export function attachAssistantSession({
  session,
  store,
}: {
  readonly session: NonNullable<typeof assistantRuntime.session>;
  readonly store: DocumentStore;
}): void {
  Object.assign(assistantRuntime, { session, store });
  store.subscribe((state, former) => {
    // The History has a way forward of its own.
    if (former.rollbackBefore !== null && state.rollbackBefore === null) assistantStore.setState({ reviewScrub: null });
    if (state.documentGeneration !== former.documentGeneration) forgetProject();
    // The newest step of undo isn't the turn's any more.
    else if (isOtherDocument(state, former) && assistantStore.getState().reviewUndoable) {
      assistantStore.setState({ reviewUndoable: false });
    }
  });
  onSessionsLoaded(followLoadedSession);
  setUnfinishedRecords(runningMessages);
  announceCompletion();
}

/** What was said about one project has no place in the next. */
function forgetProject(): void {
  // A message that is on its way was meant for the former project.
  if (!assistantRuntime.turn) {
    stop();
    void dropThread();
  }
  assistantStore.setState({
    live: [],
    images: new Map(),
    lastImage: null,
    references: [],
    queued: [],
    progress: null,
    review: null,
    reviewUndoable: false,
    reviewScrub: null,
  });
}

/** `reason` tells why there is no bridge. */
export function installAssistantRuntime(kit: AssistantKit, bridge: AssistantHostBridge | null, reason: string): void {
  assistantRuntime.unsubscribeTools?.();
  Object.assign(assistantRuntime, {
    kit,
    bridge,
    unsubscribeTools: bridge?.onToolRequest((id, request) => void answerToolRequest(bridge, id, request)) ?? null,
  });
  assistantStore.setState({
    available: false,
    unavailableReason: bridge ? "The assistant is starting." : reason,
  });
  announceCompletion();
  bridge?.onStopped?.(() => {
    if (assistantRuntime.bridge !== bridge) return;
    // Nobody else would end it.
    if (assistantRuntime.turn) finishTurn("failed");
    whenIdle(() => {
      if (assistantRuntime.bridge === bridge) setAssistantBridge(null, "The assistant bridge has stopped.");
    });
  });
}

/** Calls that the agent has begun end before its turn does. */
function whenIdle(act: () => void): void {
  if (!assistantStore.getState().busy) return act();
  const unsubscribe = assistantStore.subscribe(({ busy }) => {
    if (busy) return;
    unsubscribe();
    act();
  });
}

/** For a page that has been paired with another program, or no longer is. */
export function setAssistantBridge(bridge: AssistantHostBridge | null, reason = ""): void {
  const { kit, bridge: former } = assistantRuntime;
  if (!kit || assistantStore.getState().busy) return;
  void dropThread();
  former?.close?.();
  assistantStore.setState({ discoveries: [], provider: null, catalog: null });
  installAssistantRuntime(kit, bridge, reason);
  if (bridge) void refresh();
}
