/*
 * Reads the stored conversations of a project from an unknown value, and fails at the first
 * mismatch with its path. The list is bounded first, then each session is rebuilt from the fields
 * known here, so others are dropped. Its records are only checked and then passed on as they are,
 * which keeps their extra fields. `recordProblem` is the one place that decides on a record: it
 * serves both as the test and as the source of the message.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { ProjectFileField } from "../document/project-file-fields.ts";
import type { FieldValidationContext } from "../document/validation-context.ts";

import { isAgentProvider, isValidEffortId, isValidModelId } from "./agent-providers.ts";
import {
  MAX_ASSISTANT_SESSIONS,
  MAX_SESSION_RECORDS,
  TRANSCRIPT_RECORD_KINDS,
  TRANSCRIPT_TEXT_LIMIT,
  type AssistantSession,
  type StoredRecord,
} from "./assistant-session.ts";

/**
 * Bounds the id, the name and both times of a session.
 */
const MAX_SHORT_TEXT = 200;
const MAX_THREAD_ID = 512;
/** Room for the mark of a shortened text. */
const MAX_RECORD_TEXT = TRANSCRIPT_TEXT_LIMIT + 32;
/**
 * All are optional in a record of any kind. `state` and `role` are bounded only, not compared with
 * known values, so a state from a newer program passes.
 */
const RECORD_TEXTS = ["text", "command", "title", "detail", "message", "state", "code", "role"];

/** The conversations with agents about the project. */
export const ASSISTANT_SESSIONS_FIELD: ProjectFileField<readonly AssistantSession[]> = {
  key: "assistantSessions",
  module: "assistant",
  order: 410,
  validate(value, context) {
    const path = "assistantSessions";
    if (!Array.isArray(value)) return context.fail(path, "expected an array");
    // Needs no `return`, as `fail` doesn't come back. 30 sessions pass, 31 don't.
    if (value.length > MAX_ASSISTANT_SESSIONS) context.fail(path, `at most ${MAX_ASSISTANT_SESSIONS} sessions`);
    return value.map((session: unknown, index) => readSession(session, `${path}[${index}]`, context));
  },
  include: (sessions) => sessions.length > 0,
};

/**
 * `fail` is taken out of the context and called on its own, so an implementation of it must not
 * depend on `this`.
 */
function readSession(value: unknown, path: string, { fail }: FieldValidationContext): AssistantSession {
  if (!isRecord(value)) return fail(path, "expected an object");
  const { provider, threadId, model, effort, state, events } = value;
  // Reads a required text by its name: 1 to 200 characters pass, an empty or missing one fails.
  // The times get this check too, and their format is not looked at.
  const shortText = (name: string): string => {
    const text = value[name];
    const isShort = isString(text) && text !== "" && text.length <= MAX_SHORT_TEXT;
    return isShort ? text : fail(`${path}.${name}`, "expected a short string");
  };
  const named = { id: shortText("id"), name: shortText("name") };
  const times = { createdAt: shortText("createdAt"), updatedAt: shortText("updatedAt") };
  // Null is a valid provider, but the field must be there: undefined fails.
  if (provider !== null && !isAgentProvider(provider)) {
    return fail(`${path}.provider`, "expected codex, claude, opencode or null");
  }
  // Unlike the short texts, this one may be missing or empty.
  if (threadId !== undefined && !(isString(threadId) && threadId.length <= MAX_THREAD_ID)) {
    return fail(`${path}.threadId`, "expected a string");
  }
  if (model !== undefined && !isValidModelId(model)) return fail(`${path}.model`, "expected a model id");
  if (effort !== undefined && !isValidEffortId(effort)) return fail(`${path}.effort`, "expected an effort level");
  if (state !== "idle" && state !== "interrupted") return fail(`${path}.state`, "expected idle or interrupted");
  if (!Array.isArray(events) || events.length > MAX_SESSION_RECORDS) {
    return fail(`${path}.events`, `expected at most ${MAX_SESSION_RECORDS} events`);
  }
  // Spreading `false` adds nothing, so an optional field that was missing stays missing and
  // doesn't become a key with the value undefined.
  return {
    ...named,
    provider,
    ...(threadId !== undefined && { threadId }),
    ...(model !== undefined && { model }),
    ...(effort !== undefined && { effort }),
    ...times,
    state,
    events: events.map((record: unknown, index) => {
      if (isStoredRecord(record)) return record;
      // The problem is worked out again only for the record that fails. The fallback just
      // satisfies the type, as `isStoredRecord` has already found a problem.
      const [field, message] = recordProblem(record) ?? ["", ""];
      return fail(`${path}.events[${index}]${field}`, message);
    }),
  };
}

const isStoredRecord = (value: unknown): value is StoredRecord => recordProblem(value) === null;

/**
 * Missing passes, null doesn't. The bound is 16 * 1024 + 32 = 16416 characters, that length
 * included.
 */
const isBounded = (text: unknown): boolean => text === undefined || (isString(text) && text.length <= MAX_RECORD_TEXT);

/** Where in the record it is, and what should be there. */
function recordProblem(value: unknown): readonly [field: string, message: string] | null {
  // Unlike its state, the kind of a record has to be one that is known here.
  if (!isRecord(value) || !TRANSCRIPT_RECORD_KINDS.some((kind) => kind === value.kind))
    return ["", "expected an event"];
  if (!isString(value.id) || !isString(value.at)) return ["", "expected id and at"];
  // Names the first field at fault in the order of `RECORD_TEXTS`. For a bad `text` in the third
  // record of the first session, the path becomes `assistantSessions[0].events[2].text`.
  const wrong = RECORD_TEXTS.find((field) => !isBounded(value[field]));
  return wrong === undefined ? null : [`.${wrong}`, "expected a bounded string"];
}
