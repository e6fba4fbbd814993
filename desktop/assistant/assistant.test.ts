import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import { type AgentScript, SCRIPTED_AGENT, writeAgentScript } from "#test/support/agents/agent-script.ts";
import { buildToolServerScript } from "#test/support/agents/tool-server-script.ts";

import type { NotifyPage } from "../contract/bridge-kinds.ts";
import type { ToolRequest } from "../contract/desktop-bridge.ts";

import { createAssistant } from "./assistant-calls.ts";

type Payload = Readonly<Record<string, unknown>>;

let folder: string;
let mcpServerScript: string;
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), "korvath-assistant-"));
  mcpServerScript = await buildToolServerScript(folder);
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

let payloads: Payload[];
let answerTool: (request: ToolRequest, id: string) => unknown;
let assistant: ReturnType<typeof createAssistant>;
beforeEach(() => {
  payloads = [];
  answerTool = ({ name }) =>
    name === "tools/list" ? { tools: [{ name: "orvk_call", inputSchema: { type: "object" } }] } : { content: [] };
  startProgram();
});
afterEach(() => assistant.stop());

const notify: NotifyPage = async (kind, ...args: readonly unknown[]) => {
  const [id, content] = args;
  if (kind === "harness.onPayload") payloads.push(Object(content));
  if (kind !== "assistant.onToolRequest") return true;
  const answer = answerTool(Object(content), String(id));
  if (answer !== undefined) void assistant.handlers["assistant.respondTool"](id, answer);
  return true;
};

/** As after each start of the program; the scripted agent is all that it finds. */
function startProgram(): void {
  const env = { SCRIPTED_AGENT: join(folder, "agent-script.json") };
  const programs = { mcpServerCommand: process.execPath, mcpServerScript, testHarness: SCRIPTED_AGENT };
  assistant = createAssistant(notify, folder, { ...programs, env, traceDir: join(folder, "traces") });
}

const request = async (fields: object): Promise<Payload> => Object(await assistant.handlers["harness.request"](fields));

async function openSession(resumeThreadId?: string) {
  const discovery = { provider: "claude", executableNames: ["claude"], versionArgs: ["--version"], timeoutMs: 2000 };
  const { identity } = await request({ kind: "discover", ...discovery });
  const session = { identity, mode: "claudeJson", systemPrompt: "Help with the model.", resumeThreadId };
  const { hostSessionId, providerThreadId } = await request({ kind: "openSession", ...session });
  await assistant.handlers["harness.subscribe"](hostSessionId);
  return { sessionId: String(hostSessionId), threadId: String(providerThreadId) };
}

const endOf = (turnId: string) =>
  vi.waitFor(
    () => {
      const end = payloads.find(({ type, turn_id }) => turn_id === turnId && type !== "turn.started");
      if (!end) throw new Error(`${turnId} goes on`);
      return end;
    },
    { timeout: 20_000 },
  );

async function runTurn(sessionId: string, script: AgentScript[string], turnId = "turn-1"): Promise<Payload> {
  writeAgentScript(folder, { Go: script });
  await request({ kind: "sendTurn", sessionId, turnId, prompt: "Go" });
  return endOf(turnId);
}

it("runs an agent with the window's tools, and continues the conversation after a restart", async () => {
  const calls: ToolRequest[] = [];
  answerTool = (call) => {
    calls.push(call);
    return { content: [{ type: "text", text: "Größe: 5" }], tools: [] };
  };
  const { sessionId, threadId } = await openSession();
  const end = await runTurn(sessionId, ["Look:", { call: "orvk_call", arguments: { method: "document.get" } }]);
  expect(end).toEqual({ type: "turn.completed", turn_id: "turn-1", exit_code: 0 });
  expect(calls).toEqual([
    { threadId, name: "tools/list", arguments: {} },
    { threadId, name: "orvk_call", arguments: { method: "document.get" } },
  ]);
  expect(payloads.map(({ type }) => type)).toEqual([
    "turn.started",
    "system",
    "assistant",
    "assistant",
    "user",
    "result",
    "turn.completed",
  ]);
  expect(JSON.stringify(payloads)).toContain("Größe: 5");

  await assistant.stop();
  startProgram();
  const again = await openSession(threadId);
  expect(again.threadId).toBe(threadId);
  await expect(openSession(threadId)).rejects.toThrow("This conversation is already open.");
  expect(await runTurn(again.sessionId, ["Yes"], "turn-2")).toMatchObject({ type: "turn.completed" });
});
