/** Stands in for the program that runs agents: the test says what the agent does. */
import { ADAPTER_VERSION } from "#foundation/model/assistant/agent-providers.ts";
import type {
  AssistantHostBridge,
  HarnessIdentity,
  HostAnswer,
  HostRequest,
  HostTransport,
  ToolRequest,
} from "#interface/host/assistant-bridge.ts";

const IDENTITY: HarnessIdentity = {
  provider: "claude",
  executableId: "found",
  canonicalExecutableHash: "ab".repeat(32),
  version: "1.2.3",
  adapterVersion: ADAPTER_VERSION,
  capabilities: ["claudeJson"],
};
const THREAD = "thread-1";

type Sent<Kind> = Extract<HostRequest, { readonly kind: Kind }>;

export class AgentHost implements AssistantHostBridge {
  readonly requests: HostRequest[] = [];
  /** Instead of what a host answers as a rule. */
  readonly answers = new Map<string, HostAnswer | Error>();
  /** The only program on this computer. */
  identity = IDENTITY;
  #print: (record: unknown) => void = () => {};
  #callTool: (id: string, request: ToolRequest) => void = () => {};
  readonly #waiting = new Map<string, (answer: object) => void>();
  #calls = 0;

  readonly harness: HostTransport = {
    request: async (request) => {
      this.requests.push(request);
      const answer = this.answers.get(request.kind);
      if (answer instanceof Error) throw answer;
      return answer ?? this.#answer(request);
    },
    subscribe: async (_, listener) => {
      this.#print = listener;
      return () => {
        this.#print = () => {};
      };
    },
  };

  #answer({ kind, ...request }: HostRequest): HostAnswer {
    if (kind === "openSession") return { kind: "sessionOpened", hostSessionId: "host-1", providerThreadId: THREAD };
    if (kind !== "discover") return { kind: "accepted" };
    const isThere = "provider" in request && request.provider === this.identity.provider;
    return isThere ? { kind: "discovered", identity: this.identity } : { kind: "missing", detail: "" };
  }

  onToolRequest(listener: (id: string, request: ToolRequest) => void): () => void {
    this.#callTool = listener;
    return () => {};
  }

  /** The host ends while the window stays. */
  stop: () => void = () => {};

  onStopped(listener: () => void): void {
    this.stop = listener;
  }

  async respondTool(id: string, answer: object): Promise<void> {
    this.#waiting.get(id)?.(answer);
  }

  /** The message that the agent works on. */
  get turn(): Sent<"sendTurn"> | undefined {
    return this.requests.findLast((request) => request.kind === "sendTurn");
  }

  /** The agent calls a method of the agent API; answers the result, or what it is told instead. */
  async call(method: string, params: object = {}): Promise<unknown> {
    return this.callTool("orvk_call", { method, params });
  }

  async callTool(name: string, given: object): Promise<unknown> {
    this.#calls += 1;
    const id = `call-${this.#calls}`;
    const answer = new Promise<object>((resolve) => void this.#waiting.set(id, resolve));
    this.#callTool(id, { threadId: THREAD, name, arguments: given });
    const { content } = Object(await answer);
    return JSON.parse(content[0].text);
  }

  end(how: "completed" | "failed" = "completed", turnId = this.turn?.turnId): void {
    this.#print({ type: `turn.${how}`, turn_id: turnId });
  }
}
