import type { TranscriptRecord } from "#foundation/model/assistant/assistant-session.ts";

import type { AgentEvent } from "../events/agent-event.ts";

import { shortenText } from "./transcript-limits.ts";

const COMMAND_LIMIT = 512;
const DETAIL_LIMIT = 2048;
const ERROR_LIMIT = 4096;
const CODE_LIMIT = 64;

type Clean = (text: string, limit?: number) => string;

/** What the project file keeps of a conversation: one record for each thing that happened, in the order in which they began. */
export function compactTranscript(
  events: readonly AgentEvent[],
  redact: (text: string) => string,
): readonly TranscriptRecord[] {
  const clean: Clean = (text, limit) => shortenText(redact(text), limit);
  const records = new Map<string, TranscriptRecord>();
  // Joined before it is cleaned: a secret may come in two pieces, and each cleaning costs the whole text.
  const streamed = new Map<string, string[]>();
  for (const event of events) {
    const compacted = compactEvent(event, clean);
    if (!compacted) continue;
    const [key, record] = compacted;
    const former = records.get(key);
    // How a turn ended stands after what it did.
    if (event.kind === "turnState") records.delete(key);
    if (event.kind !== "message" || record.kind !== "message") {
      records.set(key, record);
      continue;
    }
    const pieces = event.streaming ? (streamed.get(key) ?? []) : [];
    pieces.push(event.text);
    streamed.set(key, pieces);
    records.set(key, former ? { ...record, at: former.at } : record);
  }
  for (const [key, pieces] of streamed) {
    const record = records.get(key);
    if (record?.kind === "message") records.set(key, { ...record, text: clean(pieces.join("")) });
  }
  return [...records.values()];
}

/** With the key that it shares with the other events of the same thing. Null for what isn't kept. */
function compactEvent(event: AgentEvent, clean: Clean): readonly [key: string, record: TranscriptRecord] | null {
  const { id, createdAt: at } = event;
  switch (event.kind) {
    case "message": {
      const { messageId, role, text } = event;
      return role === "system"
        ? [`note:${messageId}`, { kind: "state", id: messageId, state: "note", detail: clean(text), at }]
        : [`message:${messageId}`, { kind: "message", id: messageId, role, text: "", at }];
    }
    case "command": {
      const { operationId, command, state, outputPreview } = event;
      const detail = outputPreview === undefined ? {} : { detail: clean(outputPreview, DETAIL_LIMIT) };
      return [
        `command:${operationId}`,
        { kind: "command", id: operationId, command: clean(command, COMMAND_LIMIT), state, ...detail, at },
      ];
    }
    case "approval": {
      const { requestId, title, state } = event;
      const detail = event.detail === undefined ? {} : { detail: clean(event.detail, DETAIL_LIMIT) };
      return [
        `approval:${requestId}`,
        { kind: "approval", id: requestId, title: clean(title, COMMAND_LIMIT), ...detail, state, at },
      ];
    }
    case "error": {
      const code = event.code.slice(0, CODE_LIMIT);
      return [`error:${id}`, { kind: "error", id, code, message: clean(event.message, ERROR_LIMIT), at }];
    }
    case "turnState": {
      const detail = event.detail === undefined ? {} : { detail: clean(event.detail, DETAIL_LIMIT) };
      return [`turn:${event.turnId ?? id}`, { kind: "state", id, state: event.state, ...detail, at }];
    }
    case "reasoning":
    case "fileChange":
    case "threadState":
    case "usage":
      return null;
    // no default
  }
}
