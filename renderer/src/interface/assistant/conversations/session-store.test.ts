/*
 * Drives the field's validation, the store's actions and the saver in one go, as opening, changing
 * and saving a project would. The tests work on the one store of the module, so the order of the
 * steps within a test matters and the store is emptied after each. Change callbacks are counted to
 * pin down what makes a project unsaved.
 */
import { afterEach, describe, expect, it, vi } from "vitest";

import { ASSISTANT_SESSIONS_FIELD } from "#foundation/model/assistant/sessions-field.ts";
import { FIELD_CONTEXT } from "#foundation/model/document/validation-contexts.ts";

import { assistantSessionActions, assistantSessionStore } from "./session-store.ts";
import { assistantSessionsSaver, onSessionsLoaded } from "./sessions-saver.ts";

// Sessions left behind would shift the numbers in default names and count towards the limit in the
// next test.
afterEach(() => assistantSessionActions.replaceAll([]));

const message = { kind: "message", id: "m", at: "t", role: "user", text: "A plate", extra: [1] };
const stored = {
  id: "one",
  name: "Plate",
  provider: "claude",
  threadId: "thread",
  createdAt: "2026-01-01",
  updatedAt: "2026-01-02",
  state: "interrupted",
  events: [message],
};

describe("the conversations of a project", () => {
  it("are saved once something was said, and come back", () => {
    // The unknown key of the session is dropped, whereas `extra` inside its event comes through.
    const sessions = ASSISTANT_SESSIONS_FIELD.validate([stored, { ...stored, id: "two", unknown: 1 }], FIELD_CONTEXT);
    expect(sessions).toEqual([stored, { ...stored, id: "two" }]);
    const onLoaded = vi.fn<() => void>();
    const stopListening = onSessionsLoaded(onLoaded);
    const onChange = vi.fn<() => void>();
    const stopWatching = assistantSessionsSaver.subscribe?.(onChange);
    // Loading null empties the store and still tells the listeners. It is the single load that
    // `onLoaded` counts below, since `replaceAll` on its own doesn't call them.
    assistantSessionsSaver.load(null);
    expect(assistantSessionStore.getState()).toEqual({ sessions: [], activeId: null });
    assistantSessionActions.replaceAll(sessions);
    expect(assistantSessionStore.getState().activeId).toBe("two");
    const empty = assistantSessionActions.create("codex");
    expect(empty).toMatchObject({ name: "Session 3", state: "idle", provider: "codex" });
    // The third session has no events yet, so only the two loaded ones are written.
    expect(assistantSessionsSaver.save()).toEqual({ fields: { assistantSessions: sessions } });
    // Filling the store took the kept sessions from none to two, which already called back.
    onChange.mockClear();
    assistantSessionActions.setActive("one");
    // As when a turn begins.
    for (const id of ["one", empty.id])
      assistantSessionActions.update(id, (session) => ({ ...session, state: "idle" }));
    // Neither a new active id nor a new state counts as news: events and name are still the same,
    // and the empty session isn't compared at all.
    expect(onChange).not.toHaveBeenCalled();
    assistantSessionActions.remove("one");
    expect(assistantSessionStore.getState().activeId).toBeNull();
    expect(onChange).toHaveBeenCalledOnce();
    expect(onLoaded).toHaveBeenCalledOnce();
    stopListening();
    stopWatching?.();
  });

  it("are at most thirty", () => {
    // With the 30 from the loop that makes 31, so the first has to go.
    const first = assistantSessionActions.create("claude");
    for (let count = 0; count < 30; count += 1) assistantSessionActions.create("claude");
    const { sessions } = assistantSessionStore.getState();
    expect(sessions).toHaveLength(30);
    expect(sessions).not.toContain(first);
  });

  it.each([
    [{}, ": expected an array"],
    [Array.from({ length: 31 }, () => stored), ": at most 30 sessions"],
    [[{ ...stored, provider: undefined }], "[0].provider: expected codex, claude, opencode or null"],
    [[{ ...stored, name: "" }], "[0].name: expected a short string"],
    [[{ ...stored, model: "a b" }], "[0].model: expected a model id"],
    [[{ ...stored, effort: "High" }], "[0].effort: expected an effort level"],
    [[{ ...stored, events: [{ ...message, kind: "reasoning" }] }], "[0].events[0]: expected an event"],
    [[{ ...stored, events: [{ kind: "error", id: "e" }] }], "[0].events[0]: expected id and at"],
    [
      [{ ...stored, events: [{ ...message, text: "x".repeat(16_384 + 33) }] }],
      "[0].events[0].text: expected a bounded string",
    ],
  ])("refuse a broken file: %#", (value, problem) => {
    expect(() => ASSISTANT_SESSIONS_FIELD.validate(value, FIELD_CONTEXT)).toThrow(
      `Invalid project file at assistantSessions${problem}`,
    );
  });
});
