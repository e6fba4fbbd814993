/*
 * Sends made-up events down the same path as the chat: `buildChatRows` folds them into rows,
 * `prepareRows` hides and groups them, and `stepStatus` puts a command into words. Small factories
 * fill in the fields that the tests don't care about. Many checks use `toBe`, since the identity
 * of rows and lists matters as much as their content.
 */
import { expect, it } from "vitest";

import type { AgentEvent, AgentEventBase } from "../../events/agent-event.ts";

import { buildChatRows, NO_ROWS, type ChatRows } from "./build-chat-rows.ts";
import type { ChatRow } from "./chat-row.ts";
import { prepareRows, type CommandRow } from "./prepare-rows.ts";
import { stepStatus } from "./step-status.ts";

/**
 * Shared by all tests and never reset, so its values depend on what ran before. Tests compare rows
 * with each other instead of expecting certain numbers.
 */
let sequence = 0;
const base = (): AgentEventBase => {
  sequence += 1;
  return {
    schemaVersion: 1,
    id: `event-${sequence}`,
    sequence,
    provider: "codex",
    threadId: "t",
    createdAt: `${sequence}`,
  };
};
const message = (messageId: string, text: string, streaming = false): AgentEvent => ({
  ...base(),
  kind: "message",
  messageId,
  role: "assistant",
  text,
  streaming,
});
const command = (operationId: string, state: CommandRow["state"] = "completed"): AgentEvent => ({
  ...base(),
  kind: "command",
  operationId,
  command: "orvk_call",
  state,
});
/**
 * The state doubles as turn id, so a running and a failed turn get separate rows. With one id the
 * failure would replace the earlier row in its place.
 */
const turn = (state: "running" | "failed"): AgentEvent => ({ ...base(), kind: "turnState", turnId: state, state });
const usage = (): AgentEvent => ({ ...base(), kind: "usage" });

/**
 * Rows without a text appear as their kind, which makes the order visible too.
 */
const textOf = ({ list }: ChatRows): unknown[] => list.map((row) => ("text" in row ? row.text : row.kind));

/** As the chat does it: the events arrive one by one. */
const grow = (events: readonly AgentEvent[], from = NO_ROWS): ChatRows =>
  events.reduce((rows, event) => buildChatRows([...rows.events, event], rows), from);

it("joins streamed pieces in place, and keeps the rows that didn't change", () => {
  const first = grow([message("a", "one", true), command("b", "running"), message("a", " two", true)]);
  expect(textOf(first)).toEqual(["one two", "command"]);
  // This piece isn't streamed, so it replaces "one two" instead of being appended.
  const next = grow([message("a", "whole")], first);
  expect(textOf(next)).toEqual(["whole", "command"]);
  expect(next.list[1]).toBe(first.list[1]);
  expect(next.list[0]?.createdAt).toBe(first.list[0]?.createdAt);
  // A further event for "a" gives that row a new sequence, but the command beside it must stay the
  // same object.
  expect(buildChatRows([...next.events, { ...message("a", "whole"), sequence }], next).list[1]).toBe(first.list[1]);
  // None of the cloned events is identical to a former one, so all rows are built again. As they
  // turn out equal, even the former list comes back.
  expect(buildChatRows(structuredClone(first.events), first).list).toBe(first.list);
  // Events that don't continue the former ones start afresh, and nothing of the old rows may
  // remain.
  expect(textOf(buildChatRows([message("c", "other")], next))).toEqual(["other"]);
});

it("keeps the beginning and the end of a stream without end", () => {
  const pieces = ["a", "b", "c"].map((letter) => message("m", letter.repeat(100_000), true));
  const [row] = grow(pieces).list;
  const text = row?.kind === "message" ? row.text : "";
  expect(text).toHaveLength(262_144);
  expect(text.indexOf("\n… earlier")).toBe(87_368);
  // The three pieces make 300,000 characters. The last 174,736 of them are all 100,000 of "c" and
  // 74,736 of "b".
  expect(text.slice(-174_736)).toBe("b".repeat(74_736) + "c".repeat(100_000));
  // Longer than the cap, yet kept in full, because cutting applies only when streamed pieces are
  // joined.
  const whole = "d".repeat(300_000);
  expect(textOf(grow([...pieces, message("m", whole)]))).toEqual([whole]);
});

it("shows steps that follow each other as one, whatever is hidden between them", () => {
  const events = [command("1"), usage(), turn("running"), command("2"), message("m", "text"), command("3")];
  // The usage and the running turn are hidden and don't end the run, so steps 1 and 2 form a group
  // under the id of the first. The message does end it, and step 3 stays alone without a group.
  const { shown, groups } = prepareRows(grow([...events, turn("failed")]).list);
  expect(shown.map(({ trail }) => trail)).toEqual(["command:1", "message:m", "command:3", "turnState:failed"]);
  expect([...groups].map(([id, steps]) => [id, steps.length])).toEqual([["codex:t:command:1", 2]]);
});

const failure = (text: string): AgentEvent => ({
  ...base(),
  kind: "error",
  code: "provider_error",
  message: text,
  recoverable: true,
});

it("shows a failure once, with the reason", () => {
  // Each error replaces the one shown before it, and the failed turn, which gives no reason, is
  // dropped after them.
  const events = [failure("Reconnecting… 1/2"), failure("Reconnecting… 2/2"), failure("No such host"), turn("failed")];
  expect(prepareRows(grow([message("m", "text"), ...events]).list).shown).toMatchObject([
    { kind: "message" },
    { kind: "error", message: "No such host" },
  ]);
});

const step = (text: string, state: CommandRow["state"] = "completed", detail?: string): CommandRow => {
  const row: ChatRow | undefined = grow([
    { ...base(), kind: "command", operationId: "o", command: text, state, ...(detail && { outputPreview: detail }) },
  ]).list[0];
  // Narrows the type for the return as well as guarding against an empty list.
  if (row?.kind !== "command") throw new Error("No step");
  return row;
};

// Each entry gives the command, its state, the output preview, the expected words and, for
// failures, the expected error. Some pin down edges: "constructor" must not hit an inherited
// property, 45 letters of a name shrink to 39 and an ellipsis, and an error of 201 letters to 199
// and an ellipsis. The last two are reported as completed, but their output holds a code and a
// message, so they have to count as failed.
it.each<[command: string, state: CommandRow["state"], detail: string | undefined, text: string, error?: string]>([
  ["orvk_call · sketch.offset", "completed", undefined, "Edited a sketch"],
  ["mcp__orvk__orvk_call · checks.add", "completed", undefined, "Called checks.add"],
  ["orvk.orvk_call · checks.add", "running", undefined, "Calling checks.add…"],
  ["orvk_call · constructor", "queued", undefined, "Calling constructor…"],
  ["orvk_call · feature.create", "completed", '{"name": "Bracket"}', "Added “Bracket”"],
  ["orvk_call · feature.create", "completed", String.raw`{"name":"6\" pipe"}`, 'Added “6" pipe”'],
  ["orvk_call · feature.create", "interrupted", JSON.stringify({ name: "n".repeat(45) }), `Added “${"n".repeat(39)}…”`],
  ["orvk_call · view.render", "running", '{"name":"front"}', "Rendering the front view…"],
  [
    "view_render · front",
    "completed",
    '{"annotations":{"kind":"edges"}}',
    "Rendered the front view with numbered edges",
  ],
  ["view.render", "completed", undefined, "Rendered a view"],
  ["skills_read · motion-check", "completed", undefined, "Read the skill “motion-check”"],
  ["user_pick", "running", undefined, "Waiting for your pick…"],
  ["npm run build", "completed", undefined, "npm run build"],
  [" · ", "completed", undefined, " · "],
  ["orvk_call", "failed", undefined, "Called the API", "The step failed."],
  ["orvk_call · bodies.list", "failed", "\n  \nNo such body\nmore", "Read the bodies", "No such body"],
  [
    "orvk_call · feature.create",
    "failed",
    '{"code":"notFound","message":"No body","details":{"candidates":[{"name":"Box 1"}]}}',
    "Added a step",
    "No body",
  ],
  [
    "orvk_call · feature.edit",
    "completed",
    ' {"code":"notFound", "message":"There is no step \\"x\\"."}',
    "Changed a step",
    'There is no step "x".',
  ],
  [
    "orvk_call · feature.edit",
    "completed",
    JSON.stringify({ code: "busy", message: "m".repeat(201) }),
    "Changed a step",
    `${"m".repeat(199)}…`,
  ],
])("says what %j (%s, %j) does", (text, state, detail, expected, error) => {
  const status = stepStatus(step(text, state, detail));
  // Entries without a fifth value expect undefined here, which also proves that the step wasn't
  // taken for a failed one with an error text.
  expect([status.text, status.state === "failed" ? status.error : undefined]).toEqual([expected, error]);
});
