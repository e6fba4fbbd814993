/*
 * Runs the validator on whole events, some that must pass and some that must be refused with an
 * exact message. The events are built from three valid samples and their common part, with one
 * member changed or added in most cases, so that a refusal points to a single rule.
 */
import { describe, expect, it } from "vitest";

import { validateAgentEvent } from "./validate-agent-event.ts";

const common = {
  schemaVersion: 1,
  id: "claude:thread:0:m",
  sequence: 0,
  provider: "claude",
  threadId: "thread",
  createdAt: "2026-01-02T03:04:05.678Z",
};
/**
 * These three are valid as they stand, which the refused cases rely on: whatever is wrong there
 * comes from the member that was changed.
 */
const message = { ...common, kind: "message", messageId: "m", role: "assistant", text: "Done.", streaming: false };
const command = { ...common, kind: "command", operationId: "call", command: "orvk_call", state: "failed" };
const change = { ...common, kind: "fileChange", operationId: "c", pathLabel: "a.txt", change: "modify" };

describe("an event of an agent", () => {
  it.each([
    ["a message", message],
    ["an id at its limit", { ...message, id: "i".repeat(512) }],
    ["a program that ended by a signal", { ...command, exitCode: -1 }],
    ["a use of tokens that says nothing", { ...common, kind: "usage" }],
  ])("passes: %s", (_, event) => {
    expect(() => validateAgentEvent(event)).not.toThrow();
  });

  // Sizes lie just over a limit: 513 for 512, 32,769 for 32 × 1024. The last text alone has
  // 262,144 characters, so the members around it push the event over.
  it.each([
    [null, "Unsupported agent event."],
    [{ ...message, schemaVersion: 2 }, "Unsupported agent event."],
    [{ ...message, provider: "constructor" }, "Unknown provider."],
    [{ ...message, id: "i".repeat(513) }, "Agent event identity is invalid."],
    [{ ...message, threadId: "  " }, "Agent event identity is invalid."],
    [{ ...message, createdAt: "yesterday" }, "Agent event identity is invalid."],
    [{ ...message, turnId: "" }, "Turn ID is invalid."],
    [{ ...message, text: undefined }, "Message exceeds its bound."],
    [{ ...command, command: "x".repeat(32_769) }, "Command exceeds its bound."],
    [{ ...command, state: "done" }, "Command state is invalid."],
    [{ ...change, additions: -1 }, "File change count is invalid."],
    [{ ...common, kind: "turnState", state: "done" }, "Lifecycle state is invalid."],
    [{ ...common, kind: "constructor" }, "Unknown agent event kind."],
    [{ ...message, extra: 1n }, "Agent event is not serializable."],
    [{ ...message, extra: "x".repeat(262_144) }, "Agent event exceeds 256 KiB."],
  ])("is refused: %#. %s", (event, problem) => {
    // With an Error, the whole message must match; a string would also match a part of it.
    expect(() => validateAgentEvent(event)).toThrow(new Error(problem));
  });
});
