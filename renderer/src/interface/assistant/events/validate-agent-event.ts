/*
 * Checks an untrusted value step by step and throws at the first thing that is wrong, with a fixed
 * message that quotes nothing of the event. The order is version, provider, identity, turn, kind,
 * the fields of that kind, and last the size as a whole. The fields are described by tables of
 * rules, made of small predicates, so a new field needs a row and no new branch.
 */
import { isBoolean, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { isAgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import { APPROVAL_STATES, COMMAND_STATES } from "#foundation/model/assistant/assistant-session.ts";

import { LIFECYCLE_STATES, type AgentEventKind } from "./agent-event.ts";
import { EVENT_TEXT_LIMITS } from "./event-limits.ts";

/** What is said when a field doesn't hold. */
type Rule = readonly [problem: string, field: string, holds: (value: unknown) => boolean];

/**
 * This and the next one take their parameter first and return the predicate that a rule holds. A
 * missing value fails, as it is no string.
 */
const isText = (limit: number) => (value: unknown) => isString(value) && value.length <= limit;
const isOneOf = (values: readonly string[]) => (value: unknown) => isString(value) && values.includes(value);
/**
 * `isSafeInteger` is false for anything but a number, so "3", 1.5 and NaN fail, while 0 passes.
 */
const isCount = (value: unknown): boolean => Number.isSafeInteger(value) && Number(value) >= 0;
/**
 * Lets a field be absent or undefined. Null is neither and goes on to the predicate.
 */
const optional = (holds: Rule[2]) => (value: unknown) => value === undefined || holds(value);

/**
 * Blank ids fail, but padding is kept and counts towards the 512.
 */
export const isValidId = (value: unknown): value is string =>
  isString(value) && value.trim() !== "" && value.length <= EVENT_TEXT_LIMITS.id;

/**
 * Shared by the states of threads and turns. If both fields are broken, the detail is what gets
 * reported.
 */
const LIFECYCLE_RULES: readonly Rule[] = [
  ["State detail exceeds its bound.", "detail", optional(isText(EVENT_TEXT_LIMITS.text))],
  ["Lifecycle state is invalid.", "state", isOneOf(LIFECYCLE_STATES)],
];

/** In the order in which they are tested. */
const KIND_RULES: Readonly<Record<AgentEventKind, readonly Rule[]>> = {
  message: [
    ["Message ID is invalid.", "messageId", isValidId],
    ["Message exceeds its bound.", "text", isText(EVENT_TEXT_LIMITS.message)],
    ["Message role is invalid.", "role", isOneOf(["user", "assistant", "system"])],
    ["Message streaming flag is invalid.", "streaming", isBoolean],
  ],
  reasoning: [
    ["Reasoning ID is invalid.", "reasoningId", isValidId],
    ["Reasoning summary exceeds its bound.", "summary", isText(EVENT_TEXT_LIMITS.summary)],
    ["Reasoning streaming flag is invalid.", "streaming", isBoolean],
  ],
  command: [
    ["Operation ID is invalid.", "operationId", isValidId],
    ["Command exceeds its bound.", "command", isText(EVENT_TEXT_LIMITS.text)],
    ["Output preview exceeds its bound.", "outputPreview", optional(isText(EVENT_TEXT_LIMITS.title))],
    ["Command state is invalid.", "state", isOneOf(COMMAND_STATES)],
    ["Command exit code is invalid.", "exitCode", optional(Number.isSafeInteger)],
  ],
  fileChange: [
    ["Operation ID is invalid.", "operationId", isValidId],
    ["Path label exceeds its bound.", "pathLabel", isText(EVENT_TEXT_LIMITS.path)],
    ["File change kind is invalid.", "change", isOneOf(["create", "modify", "delete", "rename"])],
    ["File change count is invalid.", "additions", optional(isCount)],
    ["File change count is invalid.", "deletions", optional(isCount)],
  ],
  approval: [
    ["Approval ID is invalid.", "requestId", isValidId],
    ["Approval title exceeds its bound.", "title", isText(EVENT_TEXT_LIMITS.title)],
    ["Approval detail exceeds its bound.", "detail", optional(isText(EVENT_TEXT_LIMITS.text))],
    ["Approval state is invalid.", "state", isOneOf(APPROVAL_STATES)],
    ["Approval risk is invalid.", "destructive", isBoolean],
  ],
  error: [
    ["Error code is invalid.", "code", isValidId],
    ["Error message exceeds its bound.", "message", isText(EVENT_TEXT_LIMITS.text)],
    ["Error recovery flag is invalid.", "recoverable", isBoolean],
  ],
  threadState: LIFECYCLE_RULES,
  turnState: LIFECYCLE_RULES,
  usage: ["inputTokens", "outputTokens", "cachedInputTokens"].map((field) => [
    "Usage count is invalid.",
    field,
    optional(isCount),
  ]),
};

/**
 * A map has no inherited members: the kind "constructor" finds nothing here, where a lookup in the
 * plain object would find a function.
 */
const RULES_BY_KIND: ReadonlyMap<unknown, readonly Rule[]> = new Map(Object.entries(KIND_RULES));

/** Agents and their hosts are other programs: an event of theirs is shown and kept only if it passes. */
export function validateAgentEvent(event: unknown): void {
  if (!isRecord(event) || event.schemaVersion !== 1) throw new Error("Unsupported agent event.");
  const { provider, id, threadId, turnId, sequence, createdAt, kind } = event;
  if (!isAgentProvider(provider)) throw new Error("Unknown provider.");
  // Four checks share one message, so it doesn't tell which field was wrong.
  if (!isValidId(id) || !isValidId(threadId) || !isCount(sequence) || !isTime(createdAt)) {
    throw new Error("Agent event identity is invalid.");
  }
  if (turnId !== undefined && !isValidId(turnId)) throw new Error("Turn ID is invalid.");
  const rules = RULES_BY_KIND.get(kind);
  if (!rules) throw new Error("Unknown agent event kind.");
  // `find` stops at the first broken rule, so the order in the table chooses the message.
  const broken = rules.find(([, field, holds]) => !holds(event[field]));
  if (broken) throw new Error(broken[0]);
  // Fields without a rule aren't refused, so their size is bounded only here. Escapes count as
  // well: a line break takes two units.
  if (jsonLength(event) > EVENT_TEXT_LIMITS.whole) throw new Error("Agent event exceeds 256 KiB.");
}

/**
 * The length is tested first, so a huge string never reaches the parser.
 */
const isTime = (value: unknown): boolean => isString(value) && value.length <= 64 && !Number.isNaN(Date.parse(value));

/**
 * `JSON.stringify` throws on a cycle or a bigint; either is reported with one message.
 */
function jsonLength(event: object): number {
  try {
    return JSON.stringify(event).length;
  } catch {
    throw new Error("Agent event is not serializable.");
  }
}
