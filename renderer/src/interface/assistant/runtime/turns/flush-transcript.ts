import type { TranscriptRecord } from "#foundation/model/assistant/assistant-session.ts";

import { compactTranscript } from "../../conversations/compact-transcript.ts";
import { activeSession, assistantSessionActions } from "../../conversations/session-store.ts";
import { trimTranscript } from "../../conversations/transcript-limits.ts";
import type { AgentEvent } from "../../events/agent-event.ts";
import { assistantRuntime } from "../assistant-runtime.ts";
import type { AssistantState } from "../assistant-state.ts";
import { assistantStore } from "../assistant-store.ts";

const compact = (events: readonly AgentEvent[]): readonly TranscriptRecord[] =>
  compactTranscript(events, (text) => assistantRuntime.kit?.redact(text) ?? text);

/** What the user has asked in the running turn of that conversation. */
export const runningMessages = (sessionId: string): readonly TranscriptRecord[] =>
  assistantRuntime.turn?.conversationId === sessionId
    ? compact(assistantStore.getState().live.filter((event) => event.kind === "message" && event.role === "user"))
    : [];

/** Moves what is only shown so far into the transcript of the active conversation. */
export function flushTranscript(): void {
  const { live } = assistantStore.getState();
  const conversation = activeSession();
  if (live.length === 0 || !conversation) return;
  const records = compact(live);
  assistantSessionActions.update(conversation.id, (session) => ({
    ...session,
    events: trimTranscript([...session.events, ...records]),
    updatedAt: new Date().toISOString(),
  }));
  assistantStore.setState({ live: [], images: imagesOfStoredRows() });
}

/** Rows that are shown from the transcript are rows of the active conversation, and of the agent that it is with. */
export function imagesOfStoredRows(): AssistantState["images"] {
  const { images } = assistantStore.getState();
  const conversation = activeSession();
  if (!conversation) return images;
  const { id, provider } = conversation;
  const prefix = imageKey({ provider: provider ?? "claude", threadId: id, operationId: "" });
  return new Map([...images].map(([key, list]) => [key.replace(/^[^:]*:.*?:command:/su, () => prefix), list]));
}

/** Which row of the chat a picture belongs to. */
export const imageKey = (row: {
  readonly provider: string;
  readonly threadId: string;
  readonly operationId: string;
}): string => `${row.provider}:${row.threadId}:command:${row.operationId}`;
