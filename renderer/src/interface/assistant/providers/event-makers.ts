/*
 * Builds the app's events from single agent records, one maker for each kind of event. Each maker
 * reads its texts through one helper that takes the first usable field and redacts it, spreads in
 * a common envelope, and fills gaps with defaults, so a sparse record still gives a complete
 * event. Values outside the known sets are mapped to a fixed choice instead of being passed on.
 * The makers keep no state; the sequence and the turn come from the context in the source.
 */
import { isBoolean, isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { CommandState } from "#foundation/model/assistant/assistant-session.ts";

import type { AgentEvent, LifecycleState } from "../events/agent-event.ts";
import { eventEnvelope, type MappingContext } from "../events/event-envelope.ts";
import { EVENT_TEXT_LIMITS } from "../events/event-limits.ts";
import { redactLongText } from "../events/redact-text.ts";

import { firstText } from "./provider-record.ts";

/** What an event is made of: the part of an agent's record that says it. */
export interface EventSource {
  readonly provider: AgentProvider;
  readonly context: MappingContext;
  readonly record: Readonly<Record<string, unknown>>;
}

/** Makes an event of a record, given its type tag. */
export type EventMaker = (source: EventSource, tag: string) => AgentEvent;

/**
 * The order of the field names is their priority. Reading a text for an event past this helper
 * would skip the redaction.
 */
const text = ({ record }: EventSource, ...fields: readonly string[]): string =>
  redactLongText(firstText(...fields.map((field) => record[field])));

const envelope = ({ provider, context }: EventSource, suffix: string) => eventEnvelope(provider, context, suffix);

export const makeMessageEvent =
  (defaultRole: "user" | "assistant"): EventMaker =>
  (source) => {
    const { role, streaming, type } = source.record;
    // A message without an id takes a number from the sequence, so it isn't merged with another
    // one. The number is drawn only when it is needed.
    const messageId = text(source, "messageId", "id") || `message-${source.context.nextSequence()}`;
    return {
      ...envelope(source, messageId),
      kind: "message",
      messageId,
      role: role === "user" || role === "assistant" || role === "system" ? role : defaultRole,
      text: text(source, "text", "delta", "content"),
      streaming: isBoolean(streaming) ? streaming : firstText(type).includes("delta"),
    };
  };

export const makeReasoningEvent: EventMaker = (source) => {
  const { streaming } = source.record;
  // Unlike messages, reasoning without an id shares one fixed id, so its pieces belong together.
  const reasoningId = text(source, "id") || "reasoning";
  return {
    ...envelope(source, reasoningId),
    kind: "reasoning",
    reasoningId,
    summary: text(source, "summary", "text", "delta"),
    streaming: isBoolean(streaming) ? streaming : true,
  };
};

/**
 * Expects lower case. "success" and "completed" both give "completed", while an unknown or empty
 * state, such as "in_progress", counts as running.
 */
function commandState(state: string): CommandState {
  if (state === "queued" || state === "failed" || state === "interrupted") return state;
  return /complete|success/.test(state) ? "completed" : "running";
}

export const makeCommandEvent: EventMaker = (source) => {
  const { exitCode } = source.record;
  // The text is redacted before it is cut to length, so the cut can't split something that the
  // redaction has yet to recognize.
  const outputPreview = text(source, "outputPreview").slice(0, EVENT_TEXT_LIMITS.title);
  return {
    ...envelope(source, "command"),
    kind: "command",
    operationId: text(source, "operationId", "callId", "id") || "command",
    command: text(source, "command", "name") || "Command",
    state: commandState(text(source, "state", "status")),
    ...(isFiniteNumber(exitCode) && { exitCode }),
    ...(outputPreview && { outputPreview }),
  };
};

export const makeFileChangeEvent: EventMaker = (source) => {
  const { additions, deletions } = source.record;
  const change = text(source, "change", "action");
  return {
    ...envelope(source, "file"),
    kind: "fileChange",
    operationId: text(source, "operationId", "id") || "file-change",
    pathLabel: text(source, "pathLabel", "path") || "file",
    change: change === "create" || change === "delete" || change === "rename" ? change : "modify",
    ...(isFiniteNumber(additions) && { additions }),
    ...(isFiniteNumber(deletions) && { deletions }),
  };
};

export const makeApprovalEvent: EventMaker = (source) => {
  // A state that isn't known stays pending, so an unfamiliar word is never shown as a permission
  // that was given. In the same way, only a literal true marks the request as destructive.
  const state = text(source, "state");
  const detail = text(source, "detail");
  return {
    ...envelope(source, "approval"),
    kind: "approval",
    requestId: text(source, "requestId", "id") || "approval",
    state: state === "approved" || state === "denied" || state === "expired" ? state : "pending",
    title: text(source, "title", "command") || "Approval required",
    ...(detail && { detail }),
    destructive: source.record.destructive === true,
  };
};

/**
 * Takes the tag in lower case, as its caller passes it. "turn.failed" gives "failed", and a tag
 * with none of the three words, such as "turn.started", gives "running".
 */
function turnState(tag: string): LifecycleState {
  if (tag.includes("fail")) return "failed";
  if (tag.includes("interrupt")) return "interrupted";
  return tag.includes("complete") ? "completed" : "running";
}

export const makeTurnStateEvent: EventMaker = (source, tag) => {
  const detail = text(source, "detail").slice(0, EVENT_TEXT_LIMITS.text);
  return {
    ...envelope(source, "turn-state"),
    kind: "turnState",
    state: turnState(tag.toLowerCase()),
    ...(detail && { detail }),
  };
};

export const makeErrorEvent: EventMaker = (source) => {
  // An error counts as recoverable unless the record says otherwise with a boolean.
  const { recoverable } = source.record;
  return {
    ...envelope(source, "error"),
    kind: "error",
    code: text(source, "code") || "provider_error",
    message: text(source, "message", "error") || "Provider error",
    recoverable: isBoolean(recoverable) ? recoverable : true,
  };
};

export const makeUsageEvent: EventMaker = (source) => {
  // A count that is missing is left out instead of set to 0, so "not told" and "none used" stay
  // apart.
  const { inputTokens, outputTokens } = source.record;
  return {
    ...envelope(source, "usage"),
    kind: "usage",
    ...(isFiniteNumber(inputTokens) && { inputTokens }),
    ...(isFiniteNumber(outputTokens) && { outputTokens }),
  };
};
