/*
 * Checks the adapters of the agent programs against a scripted host, without running a program. A
 * test prints raw records through the host, and the adapter's events, requests or diagnostics are
 * compared with what is expected. The host is made anew before each test, and a thread must be
 * started and subscribed to before anything printed can reach it. The expected lists are matched
 * in order and length, so an extra event fails a test although extra fields in an event don't.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";

import { ADAPTER_VERSION, AGENT_PROVIDERS, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { HarnessIdentity, HostAnswer, HostRequest, HostTransport } from "#interface/host/assistant-bridge.ts";
import { recordedRefusal, recordedTurns } from "#test/support/agents/recorded-turns.ts";

import type { AgentEvent } from "../events/agent-event.ts";

import type { AgentSessionAdapter } from "./agent-session-adapter.ts";
import { discoverHarnesses, findHarnessProvider } from "./harness-providers.ts";

const CAPABILITIES = { claude: "claudeJson", codex: "codexExecJson", opencode: "openCodeJson" };

/**
 * An identity that the adapter accepts. A test that needs a refusal changes one field of it.
 */
const identityOf = (provider: AgentProvider): HarnessIdentity => ({
  provider,
  executableId: "found",
  canonicalExecutableHash: "ab".repeat(32),
  version: "1.2.3",
  adapterVersion: ADAPTER_VERSION,
  capabilities: [CAPABILITIES[provider]],
});

const scope = {
  workspaceCapabilityId: "korvath-open-project",
  filesystem: "readOnly",
  network: "providerOnly",
  destructiveCommands: "productApprovalRequired",
} as const;

/** Answers as the host of the desktop program does, and lets a test send what an agent would print. */
function scriptedHost() {
  // Holds one listener per host session, so its size tells how many subscriptions are open at the
  // host.
  const listeners = new Map<string, (payload: unknown) => void>();
  const requests: HostRequest[] = [];
  // Set by the kind of request, these take the place of the usual answer; an Error is thrown as if
  // the host had failed.
  const answers = new Map<string, HostAnswer | Error>();
  const request = vi.fn<HostTransport["request"]>(async (sent) => {
    requests.push(sent);
    const answer = answers.get(sent.kind);
    if (answer instanceof Error) throw answer;
    if (answer) return answer;
    if (sent.kind !== "openSession") return { kind: "accepted" };
    // The number is that of all requests so far, so the first session opened is host-1. The thread
    // id is the same each time, which lets a test provoke a thread that is already bound.
    return { kind: "sessionOpened", hostSessionId: `host-${requests.length}`, providerThreadId: "thread" };
  });
  const subscribe: HostTransport["subscribe"] = async (session, listener) => {
    listeners.set(session, listener);
    return () => listeners.delete(session);
  };
  // Calls the listeners directly, so whatever the records lead to has happened when it returns.
  const print = (...records: readonly unknown[]): void => {
    for (const listener of listeners.values()) for (const record of records) listener(record);
  };
  return { transport: { request, subscribe }, requests, answers, listeners, print };
}

let host: ReturnType<typeof scriptedHost>;

beforeEach(() => {
  host = scriptedHost();
});

const adapterFor = (provider: AgentProvider): AgentSessionAdapter =>
  findHarnessProvider(provider).create({ transport: host.transport, identity: identityOf(provider), scope });

/**
 * Subscribes before printing, since print reaches only those who listen at that moment. No waiting
 * is needed afterwards.
 */
async function eventsOf(provider: AgentProvider, ...records: readonly unknown[]): Promise<readonly AgentEvent[]> {
  const adapter = adapterFor(provider);
  const { threadId } = await adapter.startThread({ systemPrompt: "Model." });
  const events: AgentEvent[] = [];
  await adapter.subscribe(threadId, (event) => events.push(event));
  host.print(...records);
  return events;
}

/**
 * Each block comes under the same message id, so the mapper must tell the blocks of one message
 * apart by itself.
 */
const claudeBlock = (content: object) => ({ type: "assistant", message: { id: "msg", content: [content] } });
const openCodeTool = (state: object) => ({
  type: "tool_use",
  part: { callID: "call", tool: "orvk_orvk_call", state },
});

const started = { type: "turn.started", turn_id: "turn-1" };
/**
 * Records with a turn_id move the state of the turn. The Codex test also sends ends without one,
 * which give usage or an error but no state.
 */
const ended = { type: "turn.completed", turn_id: "turn-1", exit_code: 0 };
const running = { kind: "turnState", state: "running", turnId: "turn-1" };
const completed = { kind: "turnState", state: "completed", turnId: "turn-1" };

describe("what the agents print becomes the same events", () => {
  it("of Claude Code, which sends each block of a message by itself", async () => {
    const input = { method: "feature.create" };
    // The image has no text to show, so the preview holds a placeholder for it on a line of its
    // own.
    const answer = {
      type: "tool_result",
      tool_use_id: "call",
      content: [{ type: "text", text: "{}" }, { type: "image" }],
    };
    // Four refused retries must give a single error. The blank text gives no event but still
    // counts as a block, as does the tool call, so "Done." is msg:3. The id "constructor" belongs
    // to no call and is also a name that every plain object inherits, so a careless lookup would
    // find something there.
    const events = await eventsOf(
      "claude",
      started,
      { type: "system", subtype: "init" },
      ...[1, 2, 3, 4].map((attempt) => ({ type: "system", subtype: "api_retry", attempt, error_status: 401 })),
      claudeBlock({ type: "text", text: "I add a plate." }),
      claudeBlock({ type: "text", text: "   " }),
      claudeBlock({ type: "tool_use", id: "call", name: "mcp__orvk__orvk_call", input }),
      {
        type: "user",
        message: { content: [answer, { type: "tool_result", tool_use_id: "constructor", is_error: true }] },
      },
      claudeBlock({ type: "text", text: "Done." }),
      { type: "result", is_error: true, usage: { input_tokens: 7, output_tokens: 3 } },
      ended,
    );
    // The label is the tool's name without its server prefix, followed by the method from the
    // input. The result record carries neither, so both must be remembered from the call.
    const command = { kind: "command", operationId: "call", command: "orvk_call · feature.create" };
    // The failed result adds an error, yet the turn still completes, because its state comes from
    // the ended record.
    expect(events).toMatchObject([
      running,
      { kind: "error", message: expect.stringContaining("(401) and keeps trying"), recoverable: false },
      { kind: "message", messageId: "msg:0", role: "assistant", text: "I add a plate.", streaming: false },
      { ...command, state: "running" },
      { ...command, state: "completed", outputPreview: "{}\n[image]" },
      { kind: "command", command: "tool", state: "failed" },
      { kind: "message", messageId: "msg:3", text: "Done." },
      { kind: "usage", inputTokens: 7, outputTokens: 3 },
      { kind: "error", code: "provider_error", message: "The harness reported an error." },
      completed,
    ]);
    // Records that give no event take no number: the numbers run on without gaps.
    expect(events.map(({ sequence }) => sequence)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
  });

  it("of Codex, which numbers its items anew in each turn and announces an end of its own", async () => {
    // Sent again in the second turn with the same id, to show that the turn's id keeps the two
    // messages apart.
    const answer = { id: "item_0", type: "agent_message", text: "Done." };
    const call = {
      id: "item_1",
      type: "mcp_tool_call",
      server: "orvk",
      tool: "view_render",
      arguments: { view: "front" },
    };
    const changes = [
      { path: "a", kind: "add" },
      { path: "b", kind: "update" },
    ];
    // The updated item gives no message, only the completed one does. The first turn.completed has
    // no turn_id and so yields only usage; the one from ended closes the turn. In the same way the
    // first turn.failed gives the error and the second the state.
    const events = await eventsOf(
      "codex",
      started,
      { type: "thread.started", thread_id: "native" },
      { type: "item.updated", item: answer },
      { type: "item.completed", item: answer },
      { type: "item.started", item: call },
      { type: "item.completed", item: { ...call, error: { message: "No such view" } } },
      { type: "item.completed", item: { id: "item_2", type: "file_change", changes } },
      { type: "turn.completed", usage: { input_tokens: 5 } },
      ended,
      { type: "turn.started", turn_id: "turn-2" },
      { type: "item.completed", item: answer },
      { type: "turn.failed", error: { message: "No quota" } },
      { type: "turn.failed", turn_id: "turn-2", exit_code: 1, detail: "exit" },
    );
    const render = { kind: "command", operationId: "turn-1:item_1", command: "orvk.view_render · front" };
    // One item with two changed files becomes two events, told apart by the index at the end of
    // their ids.
    expect(events).toMatchObject([
      running,
      { kind: "message", messageId: "turn-1:item_0", text: "Done.", streaming: false },
      { ...render, state: "running" },
      { ...render, state: "failed", outputPreview: "No such view" },
      { kind: "fileChange", operationId: "turn-1:item_2:0", pathLabel: "a", change: "create" },
      { kind: "fileChange", operationId: "turn-1:item_2:1", pathLabel: "b", change: "modify" },
      { kind: "usage", inputTokens: 5 },
      completed,
      { kind: "turnState", state: "running", turnId: "turn-2" },
      { kind: "message", messageId: "turn-2:item_0" },
      { kind: "error", code: "turn_failed", message: "No quota" },
      { kind: "turnState", state: "failed", turnId: "turn-2", detail: "exit" },
    ]);
  });

  it("of OpenCode, which puts the server's name before each tool", async () => {
    // The later tool records carry no input, so the method in their label must come from the
    // pending one. The output of 5000 characters is cut to 4000 and marked.
    const events = await eventsOf(
      "opencode",
      started,
      { type: "step_start", part: {} },
      { type: "text", part: { id: "part", type: "text", text: "Here." } },
      openCodeTool({ status: "pending", input: { method: "bodies.list" } }),
      openCodeTool({ status: "completed", output: "x".repeat(5000) }),
      openCodeTool({ status: "error", error: "Refused" }),
      { type: "error", error: { name: "APIError", data: { message: "No key" } } },
      { type: "error", code: "turnTimeLimit", message: "The turn ran longer than 30 minutes and was stopped." },
      { type: "turn.interrupted", turn_id: "turn-1" },
    );
    const command = { kind: "command", operationId: "call", command: "orvk_call · bodies.list" };
    // An error with a code of its own keeps it, while the nested one without a code becomes
    // provider_error.
    expect(events).toMatchObject([
      running,
      { kind: "message", messageId: "part", role: "assistant", text: "Here.", streaming: false },
      { ...command, state: "running" },
      { ...command, state: "completed", outputPreview: `${"x".repeat(4000)} …` },
      { ...command, state: "failed", outputPreview: "Refused" },
      { kind: "error", code: "provider_error", message: "No key" },
      { kind: "error", code: "turnTimeLimit" },
      { kind: "turnState", state: "interrupted" },
    ]);
  });
});

it.each(AGENT_PROVIDERS)("tells two recorded turns of %s as a person would see them", async (provider) => {
  const events = await eventsOf(provider, ...recordedTurns(provider));
  // Reduces each event to what can be read: messages, turn states and finished commands. Usage and
  // running commands are dropped, and the server's name is taken off where a label has it, so that
  // one list fits all the agents.
  const told = events.flatMap((event) => {
    if (event.kind === "message") return event.text;
    if (event.kind === "turnState") return `${event.turnId} ${event.state}`;
    const isDone = event.kind === "command" && event.state === "completed";
    return isDone ? `${event.command.replace("orvk.", "")}: ${event.outputPreview ?? ""}` : [];
  });
  // The only difference allowed between the agents is the picture, for which OpenCode's output has
  // no placeholder.
  expect(told).toEqual([
    "t1 running",
    "I look first.",
    'orvk_call · document.get: {"projectName":"Plate"}',
    provider === "opencode" ? "view_render: " : "view_render: [image]",
    "Here is your plate.",
    "t1 completed",
    "t2 running",
    "Done too.",
    "t2 completed",
  ]);
  const messageIds = events.flatMap((event) => (event.kind === "message" ? event.messageId : []));
  // Three messages over two turns need three ids; an id used again in the second turn would make
  // the set smaller.
  expect(new Set(messageIds).size).toBe(3);
});

describe("a thread", () => {
  it("belongs to one host session, and is forgotten even if the host can't close it", async () => {
    const adapter = adapterFor("claude");
    await expect(adapter.startThread({ systemPrompt: " " })).rejects.toThrow("Agent system prompt is empty");
    // The blank prompt must be refused before the host is asked for anything.
    expect(host.requests).toEqual([]);
    const { threadId } = await adapter.startThread({ systemPrompt: "Model." });
    await expect(adapter.startThread({ systemPrompt: "Model." })).rejects.toThrow("already-bound provider thread");
    // The second opening was request 2, hence host-2. It is closed, and the thread stays bound to
    // host-1.
    expect(host.requests.at(-1)).toEqual({ kind: "closeSession", sessionId: "host-2" });

    // The empty model is left out of the request, while the effort is passed on.
    await adapter.sendTurn({ threadId, turnId: "t", prompt: "A plate", model: "", effort: "high" });
    expect(host.requests.at(-1)).toEqual({
      kind: "sendTurn",
      sessionId: "host-1",
      turnId: "t",
      prompt: "A plate",
      effort: "high",
    });
    // The host's detail reaches the caller only after redaction.
    host.answers.set("interrupt", { kind: "refused", detail: "password=x" });
    await expect(adapter.interrupt({ threadId })).rejects.toThrow("password=[REDACTED]");
    host.answers.set("closeSession", new Error("The host is gone."));
    await expect(adapter.stop(threadId)).rejects.toThrow("The host is gone.");
    // Closing failed, but the thread is unknown from then on.
    await expect(adapter.sendTurn({ threadId, turnId: "t", prompt: "A plate" })).rejects.toThrow(
      "Unknown harness thread: thread",
    );
  });

  it("reaches all its listeners through one subscription", async () => {
    const adapter = adapterFor("claude");
    const { threadId } = await adapter.startThread({ systemPrompt: "Model." });
    const second = vi.fn<(event: AgentEvent) => void>();
    const endFirst = await adapter.subscribe(threadId, () => {
      throw new Error("broken");
    });
    const endSecond = await adapter.subscribe(threadId, second);
    host.print(started, { type: "tool_use", id: "long", command: "x".repeat(40_000), state: "running" });
    // The first listener throws and the second still hears the turn start. The overlong command
    // fails validation, so neither hears of it.
    expect(second).toHaveBeenCalledOnce();
    const kinds = adapter.diagnostics.snapshot().items.map(({ payload }) => payload);
    // Each raw record is noted before the trouble it causes, so a fault can be traced to the
    // record above it.
    expect(kinds).toMatchObject([
      started,
      { kind: "subscriberError", error: { message: "broken" } },
      { type: "tool_use" },
      { kind: "normalizationError", error: { message: "Command exceeds its bound." } },
    ]);
    endFirst();
    // Ending twice must not count twice, or the second listener would lose the subscription it
    // still uses.
    endFirst();
    expect(host.listeners.size).toBe(1);
    endSecond();
    expect(host.listeners.size).toBe(0);
  });
});

it("takes only programs that it can talk to", async () => {
  // A sound identity except for the adapter's version, which is enough to make the program
  // incompatible.
  const foreign = { ...identityOf("claude"), adapterVersion: "other" };
  const request: HostTransport["request"] = async (sent) => {
    if (sent.kind !== "discover") throw new Error("unexpected");
    if (sent.provider === "claude") return { kind: "discovered", identity: foreign };
    if (sent.provider === "codex") return { kind: "discovered", identity: identityOf("codex") };
    return { kind: "missing", detail: "opencode was not found." };
  };
  // The answers are compared in this order, with the usable program first.
  await expect(discoverHarnesses({ ...host.transport, request })).resolves.toEqual([
    { state: "available", identity: identityOf("codex") },
    {
      state: "incompatible",
      provider: "claude",
      detail: "Host returned an invalid or mismatched executable identity.",
    },
    { state: "missing", provider: "opencode", detail: "opencode was not found." },
  ]);
});

it.each(AGENT_PROVIDERS)("says why when the model's server refuses the key, as %s prints it", async (provider) => {
  const events = await eventsOf(provider, ...recordedRefusal(provider));
  const reason = "This key was refused";
  const errors = events.flatMap((event) => (event.kind === "error" ? event.message : []));
  // An agent may report the same refusal more than once, so only the distinct texts count. Claude
  // puts its own words before the reason.
  expect(new Set(errors)).toEqual(new Set([provider === "claude" ? `API Error: 400 ${reason}` : reason]));
  expect(events.at(-1)).toMatchObject({ kind: "turnState", state: "failed" });
});
