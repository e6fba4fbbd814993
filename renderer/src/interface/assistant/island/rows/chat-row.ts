/*
 * Turns a single event into a row, without knowledge of other events. `contentOf` picks the fields
 * to show and a trail that names the message, operation or request, and `eventRow` adds provider
 * and thread to make the id. Events that give the same id are meant for the same row, which
 * `buildChatRows` merges.
 */
import type { AgentEvent, AgentEventOf, LifecycleState } from "../../events/agent-event.ts";

type RowContent =
  | Pick<AgentEventOf<"message">, "kind" | "role" | "text" | "streaming">
  | Pick<AgentEventOf<"reasoning">, "kind" | "summary" | "streaming">
  | (Pick<AgentEventOf<"command">, "kind" | "operationId" | "command" | "state"> & { readonly detail?: string })
  | (Pick<AgentEventOf<"fileChange">, "kind" | "operationId"> & { readonly title: string; readonly detail: string })
  | Pick<AgentEventOf<"approval">, "kind" | "requestId" | "state" | "title" | "detail" | "destructive">
  | Pick<AgentEventOf<"error">, "kind" | "code" | "message" | "recoverable">
  | { readonly kind: "usage"; readonly detail: string }
  | { readonly kind: "state"; readonly state: LifecycleState; readonly detail?: string };

/** What one message, operation or request of a conversation shows. */
export type ChatRow = RowContent & {
  /** Pictures are filed under it. */
  readonly id: string;
  /** The id without its thread: what a finished turn keeps when its rows move into the stored conversation. */
  readonly trail: string;
  /**
   * After a merge this is the number of the latest event, while `createdAt` stays that of the
   * first.
   */
  readonly sequence: number;
  readonly createdAt: string;
};
export type ChatRowOf<Kind extends ChatRow["kind"]> = Extract<ChatRow, { readonly kind: Kind }>;

/**
 * An empty text counts as none: the key is left out, so a check for undefined covers both cases.
 */
const withDetail = (detail: string | undefined): { readonly detail?: string } => (detail ? { detail } : {});

export function eventRow(event: AgentEvent): ChatRow {
  const { provider, threadId, sequence, createdAt } = event;
  const [trail, content] = contentOf(event);
  // Message "a" of thread "t" at "codex" gets the id "codex:t:message:a" and the trail
  // "message:a".
  return { ...content, id: `${provider}:${threadId}:${trail}`, trail, sequence, createdAt };
}

function contentOf(event: AgentEvent): readonly [trail: string, content: RowContent] {
  const { kind } = event;
  // Events outside a turn fall back to the thread, so they share one usage row and one row per
  // kind of state.
  const turn = event.turnId ?? event.threadId;
  switch (kind) {
    case "message": {
      const { messageId, role, text, streaming } = event;
      return [`message:${messageId}`, { kind, role, text, streaming }];
    }
    case "reasoning": {
      const { reasoningId, summary, streaming } = event;
      return [`reasoning:${reasoningId}`, { kind, summary, streaming }];
    }
    case "command": {
      const { operationId, command, state, outputPreview } = event;
      return [`command:${operationId}`, { kind, operationId, command, state, ...withDetail(outputPreview) }];
    }
    case "fileChange": {
      const { operationId, pathLabel, change, additions = 0, deletions = 0 } = event;
      const detail = `${additions} additions · ${deletions} deletions`;
      // The path is part of the trail because one operation can change several files, and each
      // gets its own row.
      return [`file:${operationId}:${pathLabel}`, { kind, operationId, title: `${change} · ${pathLabel}`, detail }];
    }
    case "approval": {
      const { requestId, state, title, detail, destructive } = event;
      return [`approval:${requestId}`, { kind, requestId, state, title, destructive, ...withDetail(detail) }];
    }
    case "error": {
      const { id, code, message, recoverable } = event;
      // The event's own id keeps errors apart, so none overwrites another here; `prepareRows` is
      // what reduces a series to one.
      return [`error:${id}`, { kind, code, message, recoverable }];
    }
    case "usage": {
      const { inputTokens = 0, outputTokens = 0, cachedInputTokens = 0 } = event;
      const detail = `${inputTokens} input · ${outputTokens} output · ${cachedInputTokens} cached`;
      return [`usage:${turn}`, { kind, detail }];
    }
    case "threadState":
    case "turnState":
      return [`${kind}:${turn}`, { kind: "state", state: event.state, ...withDetail(event.detail) }];
    // no default
  }
}
