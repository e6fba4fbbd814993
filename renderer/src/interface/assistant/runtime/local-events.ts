/*
 * Makes the chat events that come from the window itself rather than from an agent: the user's
 * messages, notes and errors. Each post function takes a common base from localEventBase, adds its
 * own fields and appends the event to `live` in the assistant store. The base draws on a counter
 * in assistantRuntime, so it has to be made anew for each event.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";

import type { AgentEvent, AgentEventBase } from "../events/agent-event.ts";

import { assistantRuntime } from "./assistant-runtime.ts";
import { assistantStore } from "./assistant-store.ts";

/** After whatever the agents number. */
const FIRST_SEQUENCE = 1e9;

/** What the events that the window makes itself have in common. */
export function localEventBase(threadId?: string): AgentEventBase {
  const { thread } = assistantRuntime;
  // The counter keeps ids apart even within one millisecond. From 7 it goes to 8, which gives the
  // id "local:8:…" and the sequence 1000000008.
  assistantRuntime.sequence += 1;
  const number = assistantRuntime.sequence;
  const now = new Date();
  return {
    schemaVersion: 1,
    id: `local:${number}:${now.getTime()}`,
    sequence: FIRST_SEQUENCE + number,
    provider: thread?.adapter.identity.provider ?? assistantStore.getState().provider ?? "claude",
    threadId: threadId ?? thread?.threadId ?? "local",
    createdAt: now.toISOString(),
  };
}

/**
 * Puts a new array in place of the old one, so that whoever compares `live` by identity notices
 * the event.
 */
export const postEvent = (event: AgentEvent): void =>
  assistantStore.setState(({ live }) => ({ live: [...live, event] }));

export function postUserMessage(text: string, threadId: string): void {
  const base = localEventBase(threadId);
  postEvent({ ...base, kind: "message", messageId: `user-${base.id}`, role: "user", text, streaming: false });
}

/** Tells the user something in the chat, in the program's own name. */
export function postNote(text: string, threadId?: string): void {
  const base = localEventBase(threadId);
  postEvent({ ...base, kind: "message", messageId: `note-${base.id}`, role: "system", text, streaming: false });
}

export function postError(code: string, error: unknown): void {
  const text = errorText(error);
  const message = assistantRuntime.kit?.redact(text) ?? text;
  postEvent({ ...localEventBase(), kind: "error", code, message, recoverable: true });
}
