/*
 * Starts, switches, renames and deletes conversations, keeping the session store and the chat's
 * state in step. Whatever leaves the active conversation first goes through `leaveConversation`,
 * then changes the active one and empties the chat. While a turn runs, the active conversation
 * can't be left, so its events stay where they belong.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import { activeSession, assistantSessionActions, assistantSessionStore } from "../conversations/session-store.ts";
import { sanitizeModelChoice } from "../providers/model-catalog.ts";

import type { ModelChoice } from "./assistant-state.ts";
import { assistantStore } from "./assistant-store.ts";
import { isUsable, keepProvider, loadCatalog } from "./provider-actions.ts";
import { endReview } from "./review-actions.ts";
import { dropThread } from "./thread-binding.ts";
import { flushTranscript } from "./turns/flush-transcript.ts";

/** In characters. */
export const MAX_SESSION_NAME = 80;
/**
 * `never` as the value type lets the empty map stand in for a map of any images.
 */
const EMPTY_CHAT = { live: [], images: new Map<string, never>() };

/** How the active conversation went on last, unless that was with another agent, which has other models. */
function storedChoice(provider: AgentProvider | null): ModelChoice {
  const conversation = activeSession();
  // With "a" selected and a conversation of "b", or none at all, nothing stored is used. Without a
  // selected agent the conversation's own choice counts.
  const isOthers = provider !== null && conversation?.provider !== provider;
  return sanitizeModelChoice(isOthers ? null : conversation);
}

/** What the last turn changed is reviewed where it was asked for. */
function leaveConversation(): void {
  // Has to run before the active conversation changes and `live` is emptied, since `live` holds
  // what the transcript doesn't have yet.
  endReview();
  flushTranscript();
  void dropThread();
}

export function newSession(): void {
  if (assistantStore.getState().busy) return;
  leaveConversation();
  assistantSessionActions.setActive(null);
  assistantStore.setState(EMPTY_CHAT);
}

export function selectSession(id: string): void {
  const { busy, provider, catalogs } = assistantStore.getState();
  if (busy) return;
  leaveConversation();
  assistantSessionActions.setActive(id);
  const conversation = activeSession();
  const wanted = conversation?.provider ?? null;
  // If the conversation's agent can't be used, the selected one stays, and `storedChoice` then
  // ignores the other agent's model.
  const switches = wanted !== provider && isUsable(wanted);
  if (switches) keepProvider();
  assistantStore.setState({
    ...EMPTY_CHAT,
    ...(conversation && { choice: storedChoice(switches ? wanted : provider) }),
    ...(switches && { provider: wanted, catalog: catalogs.get(wanted) ?? null }),
  });
  // Comes after the new provider is set; until the catalog arrives the state holds null for it.
  if (switches && !catalogs.has(wanted)) void loadCatalog();
}

export function renameSession(id: string, wanted: string): void {
  // A name of 100 characters keeps its first 80, and one of spaces only changes nothing.
  const name = wanted.trim().slice(0, MAX_SESSION_NAME);
  if (name !== "") assistantSessionActions.update(id, (conversation) => ({ ...conversation, name }));
}

export function deleteSession(id: string): void {
  // Another conversation can be deleted even while a turn runs; only the active one has to wait.
  if (assistantSessionStore.getState().activeId === id) {
    if (assistantStore.getState().busy) return;
    leaveConversation();
    assistantStore.setState(EMPTY_CHAT);
  }
  assistantSessionActions.remove(id);
}

/** The next message goes on as the conversation did. */
export function followLoadedSession(): void {
  const { busy, provider } = assistantStore.getState();
  // A running turn keeps the choice it has.
  if (!busy) assistantStore.setState({ choice: storedChoice(provider) });
}
