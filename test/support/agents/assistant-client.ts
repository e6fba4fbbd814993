/** Drives the main process's side of the assistant as the window does. */
import { setTimeout as delay } from "node:timers/promises";

import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { ToolRequest } from "#interface/host/assistant-bridge.ts";

import { createAssistant } from "../../../desktop/assistant/assistant-calls.ts";
import type { HarnessHostOptions } from "../../../desktop/assistant/host/harness-options.ts";

type Payload = Readonly<Record<string, unknown>>;

const MODES = { claude: "claudeJson", codex: "codexExecJson", opencode: "openCodeJson" };
/**
 * What an agent is told when it asks for the list of tools. Calls to them go to `answerTool`.
 */
const TOOLS = ["orvk_call", "view_render"].map((name) => ({
  name,
  description: `The tool ${name}`,
  inputSchema: { type: "object", properties: { method: { type: "string" } } },
}));

export interface OpenedSession {
  readonly sessionId: string;
  readonly threadId: string;
}

/**
 * Requests go to the assistant's handlers, and what it reports comes back through the callback
 * given in the constructor. That callback fills `payloads`, in which `endOf` looks for the end of
 * a turn, and passes tool calls to `#hearCall`.
 */
export class AssistantClient {
  /** What the window hears of its sessions. */
  readonly payloads: Payload[] = [];
  /** The agents' calls, without their questions for the list of tools. */
  readonly calls: ToolRequest[] = [];
  /** Undefined leaves the agent waiting. */
  answerTool: (call: ToolRequest) => unknown = () => ({ content: [{ type: "text", text: "Done" }] });
  readonly assistant: ReturnType<typeof createAssistant>;

  constructor(folder: string, options: Omit<HarnessHostOptions, "dataDir" | "tools" | "mcpServerCommand">) {
    // Answers true at once. A tool call isn't awaited, so one that the test leaves unanswered
    // doesn't hold up the assistant.
    const hear = async (kind: string, ...[id, content]: readonly unknown[]): Promise<boolean> => {
      if (kind === "harness.onPayload") this.payloads.push(Object(content));
      if (kind === "assistant.onToolRequest") void this.#hearCall(id, Object(content));
      return true;
    };
    this.assistant = createAssistant(hear, folder, { mcpServerCommand: process.execPath, ...options });
  }

  async request(fields: object): Promise<Payload> {
    return Object(await this.assistant.handlers["harness.request"](fields));
  }

  /**
   * Looks for a program that has the provider's own name.
   */
  discover(provider: AgentProvider): Promise<Payload> {
    const version = { versionArgs: ["--version"], timeoutMs: 2000, maxOutputBytes: 65_536 };
    return this.request({ kind: "discover", provider, executableNames: [provider], ...version });
  }

  /**
   * The order matters: the session needs the identity that discovery answers, and the subscription
   * needs the session's id. Subscribing before this returns means that no turn can be sent
   * unheard.
   */
  async openSession(
    provider: AgentProvider = "claude",
    { resumeThreadId, systemPrompt = "Help with the model." }: { resumeThreadId?: string; systemPrompt?: string } = {},
  ): Promise<OpenedSession> {
    const { identity } = await this.discover(provider);
    const session = { identity, mode: MODES[provider], systemPrompt, resumeThreadId };
    const { hostSessionId, providerThreadId } = await this.request({ kind: "openSession", ...session });
    await this.assistant.handlers["harness.subscribe"](hostSessionId);
    return { sessionId: String(hostSessionId), threadId: String(providerThreadId) };
  }

  /** Sends a message, and answers the host's record of how its turn has ended. */
  async runTurn(sessionId: string, prompt: string, turnId = prompt): Promise<Payload> {
    // The prompt serves as the turn's id unless one is given. The same prompt sent twice needs ids
    // of its own, or `endOf` would find the record of the first turn again.
    await this.request({ kind: "sendTurn", sessionId, turnId, prompt });
    return this.endOf(turnId);
  }

  /**
   * Looks every 20 ms, without a limit of its own, so a turn that never ends runs into the test's
   * timeout. Any record with the turn's id counts as its end, except "turn.started".
   */
  async endOf(turnId: string): Promise<Payload> {
    const end = this.payloads.find(({ type, turn_id: id }) => id === turnId && type !== "turn.started");
    if (end) return end;
    await delay(20);
    return this.endOf(turnId);
  }

  /**
   * The list of tools is answered here and not recorded. For other calls `answerTool` may return a
   * promise; if the answer is undefined, nothing is sent and the agent goes on waiting.
   */
  async #hearCall(id: unknown, call: ToolRequest): Promise<void> {
    if (call.name !== "tools/list") this.calls.push(call);
    const answer = call.name === "tools/list" ? { tools: TOOLS } : await this.answerTool(call);
    if (answer !== undefined) await this.assistant.handlers["assistant.respondTool"](id, answer);
  }
}
