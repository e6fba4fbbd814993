/*
 * Sends events through `compactTranscript` and back through `transcriptToEvents`, and checks what
 * is merged, reordered, hidden or closed on the way. Other tests start from hand-written records,
 * to cover states that a stored file may hold but the first step wouldn't produce. The last one
 * checks where `trimTranscript` begins to cut.
 */
import { expect, it } from "vitest";

import type { AssistantSession, StoredRecord } from "#foundation/model/assistant/assistant-session.ts";

import type { AgentEvent } from "../events/agent-event.ts";
import { redactText } from "../events/redact-text.ts";

import { compactTranscript } from "./compact-transcript.ts";
import { trimTranscript } from "./transcript-limits.ts";
import { transcriptToEvents } from "./transcript-to-events.ts";

/**
 * What all events share. The time grows by a second with each number, so that a record's `at`
 * shows which event it came from.
 */
const at = (sequence: number) => ({
  schemaVersion: 1 as const,
  id: `event-${sequence}`,
  sequence,
  provider: "codex" as const,
  threadId: "thread",
  createdAt: new Date(sequence * 1000).toISOString(),
});

const conversation = (events: readonly StoredRecord[]): AssistantSession => ({
  id: "conversation",
  name: "Plate",
  provider: "codex",
  createdAt: "2026-01-01T00:00:00.000Z",
  updatedAt: "2026-01-01T00:00:00.000Z",
  state: "idle",
  events,
});

/**
 * Ids and times carry the index, which shows which records survive trimming.
 */
const record = (index: number): StoredRecord => ({ kind: "message", id: `m${index}`, at: `t${index}`, text: "" });

it("keeps one record for each thing that happened, and shows them again", () => {
  // Events with the same one of these ids belong to one thing and end up in one record.
  const message = { kind: "message", messageId: "answer", role: "assistant" } as const;
  const command = { kind: "command", operationId: "call", command: "orvk_call" } as const;
  const turn = { kind: "turnState", turnId: "turn" } as const;
  // Pieces of the answer are mixed with steps of a command, as the two may overlap. The eleven
  // events make seven records: answer, command and first turn take two events each, and usage
  // isn't kept.
  const events: readonly AgentEvent[] = [
    { ...at(0), kind: "message", messageId: "ask", role: "user", text: "A plate. token=abc", streaming: false },
    { ...at(1), ...turn, state: "running" },
    { ...at(2), ...message, text: "I add ", streaming: true },
    { ...at(3), ...command, state: "running" },
    { ...at(4), ...message, text: "a plate.", streaming: true },
    { ...at(5), ...command, state: "completed", outputPreview: "x".repeat(3000) },
    { ...at(6), kind: "usage", inputTokens: 1 },
    { ...at(7), kind: "approval", requestId: "delete", title: "Delete", state: "pending", destructive: true },
    { ...at(8), kind: "message", messageId: "note", role: "system", text: "Stopped", streaming: false },
    { ...at(9), ...turn, state: "failed", detail: "exit 1" },
    { ...at(10), kind: "turnState", turnId: "next", state: "completed" },
  ];
  const records = compactTranscript(events, (text) => redactText(text, 131_072));
  // The first turn began second but stands after the note, because its end moves it there. The
  // answer keeps the place and time of its first piece, and the output of 3000 characters is cut
  // to 2048 before the remark is added.
  expect(records).toMatchObject([
    { id: "ask", text: "A plate. token=[REDACTED]" },
    { id: "answer", text: "I add a plate.", at: at(2).createdAt },
    { id: "call", state: "completed", detail: `${"x".repeat(2048)}\n… (shortened)` },
    { id: "delete", state: "pending" },
    { kind: "state", id: "note", state: "note", detail: "Stopped" },
    { kind: "state", state: "failed", detail: "exit 1" },
    { kind: "state", state: "completed" },
  ]);
  // The approval was stored as pending and comes back expired, and the thread is now the
  // conversation itself.
  const shown = transcriptToEvents(conversation(records));
  expect(shown).toMatchObject([
    { kind: "message", messageId: "ask", role: "user", threadId: "conversation", provider: "codex" },
    { kind: "message", text: "I add a plate." },
    { kind: "command", operationId: "call", state: "completed" },
    { kind: "approval", state: "expired", destructive: true },
    { kind: "message", role: "system", text: "Stopped" },
    { kind: "turnState", state: "failed", detail: "exit 1" },
    { kind: "turnState", state: "completed" },
  ]);
  // Each turn has a row of its own in the chat, also where a restart began the ids anew.
  const twice = transcriptToEvents(conversation([...records, ...records]));
  // Two turn records, each stored twice, give four ids. Events without a turn id drop out of the
  // count.
  expect(new Set(twice.flatMap(({ turnId }) => turnId ?? [])).size).toBe(4);
});

it("lets a complete message replace its pieces", () => {
  const message = { kind: "message", messageId: "m", role: "assistant" } as const;
  const events: readonly AgentEvent[] = [
    { ...at(0), ...message, text: "Hal", streaming: true },
    { ...at(1), ...message, text: "Hello", streaming: false },
  ];
  // The text isn't "HalHello": an event that isn't streaming starts the pieces anew. Only the time
  // of the first piece remains.
  expect(compactTranscript(events, (text) => text)).toEqual([
    { kind: "message", id: "m", role: "assistant", text: "Hello", at: at(0).createdAt },
  ]);
});

it("shows what a newer or a careless program has stored", () => {
  // Each record lacks fields or has a state that isn't known, and still has to give an event.
  const stored: readonly StoredRecord[] = [
    { kind: "message", id: "a", at: "t" },
    { kind: "command", id: "b", at: "t", state: "constructor" },
    { kind: "approval", id: "c", at: "t" },
    { kind: "state", id: "d", at: "t", state: "paused" },
  ];
  expect(transcriptToEvents(conversation(stored))).toMatchObject([
    { text: "", role: "assistant" },
    { command: "", state: "completed" },
    { title: "", state: "expired" },
    { state: "completed" },
  ]);
});

it("leaves no step running that the end of its turn has cut off", () => {
  // The first command is followed by another command, the second by a refusal and the third by a
  // consent. Only the refusal makes its command "failed".
  const stored: readonly StoredRecord[] = [
    { kind: "command", id: "a", at: "t", command: "orvk_call · feature.create", state: "running" },
    { kind: "command", id: "b", at: "t", command: "orvk_call · feature.delete", state: "running" },
    { kind: "approval", id: "c", at: "t", title: "Delete the step", state: "denied" },
    { kind: "command", id: "d", at: "t", command: "orvk_call · feature.delete", state: "running" },
    { kind: "approval", id: "e", at: "t", title: "Delete the step", state: "approved" },
  ];
  const steps = transcriptToEvents(conversation(stored)).filter(({ kind }) => kind === "command");
  expect(steps).toMatchObject([{ state: "interrupted" }, { state: "failed" }, { state: "interrupted" }]);
});

it("says so where the oldest records had to go", () => {
  // One more than fits. The marker needs a place as well, so `m0` and `m1` go and `m2` is the
  // first to stay; the marker borrows its id and time.
  const records = Array.from({ length: 401 }, (_, index) => record(index));
  const trimmed = trimTranscript(records);
  expect(trimmed).toHaveLength(400);
  expect(trimmed[0]).toMatchObject({ kind: "state", id: "trimmed-m2", state: "trimmed", at: "t2" });
  expect(trimmed[1]).toBe(records[2]);
  // Exactly 400 records still fit and get no marker.
  expect(trimTranscript(records.slice(1))).toEqual(records.slice(1));
});
