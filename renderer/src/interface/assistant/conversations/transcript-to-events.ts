/*
 * Turns stored records back into the events that the chat shows, one for each record and in the
 * same order. Nothing stored is still going on, so whatever was open gets a final state here.
 * Missing fields and unknown states get defaults instead of an error.
 */
import {
  APPROVAL_STATES,
  COMMAND_STATES,
  type AssistantSession,
  type CommandState,
  type StoredRecord,
} from "#foundation/model/assistant/assistant-session.ts";

import { LIFECYCLE_STATES, type AgentEvent, type AgentEventBase } from "../events/agent-event.ts";

/** A stored conversation as the events that show it. */
export const transcriptToEvents = (conversation: AssistantSession): readonly AgentEvent[] =>
  conversation.events.map((record, index) => {
    // The index keeps ids apart where a record's id occurs twice in a conversation.
    const base: AgentEventBase = {
      schemaVersion: 1,
      id: `stored:${conversation.id}:${record.id}:${index}`,
      sequence: index,
      provider: conversation.provider ?? "claude",
      threadId: conversation.id,
      createdAt: record.at,
    };
    // The following record goes along because it can tell how an unfinished command ended.
    return recordToEvent(record, conversation.events[index + 1], base);
  });

function recordToEvent(record: StoredRecord, next: StoredRecord | undefined, base: AgentEventBase): AgentEvent {
  const { id, state, detail, text = "" } = record;
  const withDetail = detail === undefined ? {} : { detail };
  switch (record.kind) {
    case "message": {
      const role = record.role === "user" ? "user" : "assistant";
      return { ...base, kind: "message", messageId: id, role, text, streaming: false };
    }
    // A stored `detail` was the command's output preview, so it goes back under that name.
    case "command":
      return {
        ...base,
        kind: "command",
        operationId: id,
        command: record.command ?? "",
        state: endOfCommand(state, next),
        ...(detail !== undefined && { outputPreview: detail }),
      };
    case "approval": {
      const answer = APPROVAL_STATES.find((known) => known === state);
      return {
        ...base,
        kind: "approval",
        requestId: id,
        // Nobody waits for the answer any more.
        state: answer === undefined || answer === "pending" ? "expired" : answer,
        title: record.title ?? "",
        ...withDetail,
        destructive: true,
      };
    }
    case "error": {
      const { code = "", message = "" } = record;
      return { ...base, kind: "error", code, message, recoverable: false };
    }
    case "state":
      // Notes and the trim marker were stored as states, but are shown as messages of the system.
      if (state === "note" || state === "trimmed") {
        return { ...base, kind: "message", messageId: id, role: "system", text: detail ?? "", streaming: false };
      }
      return {
        ...base,
        // Each turn has a row of its own. The record's id won't do: agents' events are numbered anew after a restart.
        turnId: base.id,
        kind: "turnState",
        state: LIFECYCLE_STATES.find((known) => known === state) ?? "completed",
        ...withDetail,
      };
    // no default
  }
}

/** An agent that is stopped doesn't tell any more what became of its last step. */
function endOfCommand(state: string | undefined, next: StoredRecord | undefined): CommandState {
  // Searching the list, rather than looking up a key, keeps a stored text such as "constructor"
  // from matching by accident.
  const known = COMMAND_STATES.find((one) => one === state) ?? "completed";
  if (known !== "queued" && known !== "running") return known;
  // An approval right after the command is taken as the one it waited for. Denied, or still
  // pending, it makes the command "failed"; with an approved one or any other record next, the
  // command is "interrupted".
  const wasRefused = next?.kind === "approval" && next.state !== "approved";
  return wasRefused ? "failed" : "interrupted";
}
